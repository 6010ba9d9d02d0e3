/*
 * Stacks the rows above the feed: the home place, a note when the feed looks elsewhere, the state
 * of syncing, the search field, the active filters and the count with sorting. The rows read from
 * one feed object and keep no state. Taps either ask the parent for a sheet through onOpen or call
 * the filter and home area stores, whose changes come back through the feed. Controls that depend
 * on stored filters stay disabled or hidden until isHydrated is true.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { FilterButton } from '@/components/ui/FilterButton';
import { FilterChips } from '@/components/ui/FilterChips';
import { Icon, type IconName } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { Tap } from '@/components/ui/Tap';
import { ACCENT_TINT, OPACITY, RADIUS, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';
import { sortLabels } from '@/lib/events/discoveryFilters';
import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { areaLabel, filterSummary, homeLabel } from '@/lib/events/feedLabels';
import { isDiscoveryAtHome } from '@/lib/events/homeArea';
import { retryHomeAreaSync, returnToHomeArea } from '@/lib/events/homeAreaStore';

import type { FeedSheet } from './feedSheets';
import type { DiscoveryFeed } from './useDiscoveryFeed';

interface FeedHeaderProps {
  feed: DiscoveryFeed;
  onOpen: (sheet: FeedSheet) => void;
}

/** Where the feed looks, what it is searched for, and how much there is. */
export function FeedHeader({ feed, onOpen }: FeedHeaderProps) {
  return (
    <>
      <HomeRow feed={feed} onOpen={onOpen} />
      <TemporaryRow feed={feed} />
      <SyncRow feed={feed} />
      <SearchRow feed={feed} onOpen={onOpen} />
      {feed.isHydrated ? <FilterLine feed={feed} /> : null}
      <CountRow feed={feed} onOpen={onOpen} />
    </>
  );
}

/**
 * Can be pressed before the place has loaded; until then only the name is replaced by a loading
 * text.
 */
function HomeRow({ feed, onOpen }: FeedHeaderProps) {
  const { homeArea } = feed.home;
  // No home gives no suffix. A home without a latitude is a whole region; otherwise the radius is
  // shown, so 50 gives 'МОЁ МЕСТО КАТАНИЯ · 50 КМ'.
  const size = homeArea && (homeArea.latitude === null ? 'РЕГИОН' : `${homeArea.radiusKm} КМ`);
  return (
    <Tap
      accessibilityLabel="Изменить постоянное место катания"
      onPress={() => onOpen('home')}
      style={sheet.home}
    >
      <View style={sheet.badge}>
        <Icon name="place" size={22} color={COLORS.accent} />
      </View>
      <View style={sheet.fill}>
        <Text style={sheet.overline}>
          {unbroken(`МОЁ МЕСТО КАТАНИЯ${size ? ` · ${size}` : ''}`)}
        </Text>
        <Text numberOfLines={1} style={TYPE.title}>
          {feed.isReady ? homeLabel(homeArea) : 'Загружаем место…'}
        </Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

/**
 * Tells the rider that the feed is looking away from home for now. The way back is offered only if
 * there is a home to return to.
 */
function TemporaryRow({ feed: { home, filters, viewScope } }: { feed: DiscoveryFeed }) {
  const { homeArea } = home;
  // With a home, the filters themselves are compared to it. Without one there is nothing to
  // compare, so the view scope decides.
  const isHome = homeArea ? isDiscoveryAtHome(filters, homeArea) : viewScope === 'home';
  if (isHome) return null;
  return (
    <Row icon="compass" text={`Сейчас: ${areaLabel(filters) || 'Вся Россия'} · временно`}>
      {homeArea ? (
        <Action
          title="Домой"
          accessibilityLabel="Вернуться к моему месту катания"
          onPress={() => returnToHomeArea()}
        />
      ) : null}
    </Row>
  );
}

/**
 * Offers to repeat a sync that is pending or has failed, and shows storage errors under it.
 */
function SyncRow({ feed: { home } }: { feed: DiscoveryFeed }) {
  // This leaves out the storage error too, not just the sync row.
  if (!home.isOwn) return null;
  const { pendingSync, syncError, syncing, storageError } = home;
  // Running comes first, then pending, and the last text is left for a sync error alone. The row
  // itself needs pendingSync or syncError, so a sync running without either shows no text. While
  // it runs, the row is disabled, which prevents a second start.
  const text = syncing
    ? 'Синхронизируем место…'
    : pendingSync
      ? 'Место сохранено на устройстве. Повторить синхронизацию подборок'
      : 'Не удалось проверить место для подборок. Повторить';
  return (
    <>
      {pendingSync || syncError ? (
        <Tap
          accessibilityLabel="Повторить синхронизацию места катания"
          accessibilityState={{ busy: syncing }}
          disabled={syncing}
          onPress={() => void retryHomeAreaSync()}
          style={({ pressed }) => pressed && sheet.pressed}
        >
          <Row icon="refresh" text={text} />
        </Tap>
      ) : null}
      <ErrorText text={storageError} />
    </>
  );
}

/**
 * The shared look of the notice rows. The text takes the free width, so children such as the
 * 'Домой' action end up at the right edge.
 */
function Row({ icon, text, children }: { icon: IconName; text: string; children?: ReactNode }) {
  return (
    <View style={sheet.row}>
      <Icon name={icon} size={18} color={COLORS.warning} />
      <Text style={sheet.rowText}>{text}</Text>
      {children}
    </View>
  );
}

/**
 * The field is a button that looks like an input: typing happens in the search sheet. The clear
 * button is its sibling, not its child, so pressing it doesn't open the sheet.
 */
function SearchRow({ feed, onOpen }: FeedHeaderProps) {
  const { isHydrated, chips, filters } = feed;
  const { setFilters } = useDiscoveryFilters.getState();
  // Before hydration the stored query isn't known yet, so the placeholder shows and the clear
  // button stays away.
  const query = isHydrated ? filters.query : '';
  return (
    <View style={sheet.search}>
      <View style={sheet.field}>
        <Tap
          accessibilityLabel="Открыть поиск событий"
          disabled={!isHydrated}
          onPress={() => onOpen('search')}
          style={({ pressed }) => [sheet.query, pressed && sheet.pressed]}
        >
          <Icon name="search" size={20} color={COLORS.textSecondary} />
          <Text numberOfLines={1} style={[sheet.queryText, query !== '' && sheet.typed]}>
            {query || 'Город, регион или событие'}
          </Text>
        </Tap>
        {query ? (
          <IconButton
            icon="close"
            label="Очистить поиск событий"
            onPress={() => setFilters({ query: '' })}
          />
        ) : null}
      </View>
      <FilterButton
        label={`Фильтры событий, выбрано ${chips.length}`}
        count={chips.length}
        disabled={!isHydrated}
        onPress={() => onOpen('filters')}
      />
    </View>
  );
}

/**
 * Rendered only after hydration, so the summary doesn't describe filters that are about to be
 * replaced.
 */
function FilterLine({ feed: { filters, chips } }: { feed: DiscoveryFeed }) {
  // Handed to FilterChips directly as onClear, so what the chips pass back must be a partial set
  // of filters that setFilters accepts.
  const { setFilters } = useDiscoveryFilters.getState();
  return (
    <>
      <Text style={TYPE.caption}>{unbroken(filterSummary(filters))}</Text>
      <FilterChips chips={chips} onClear={setFilters} />
    </>
  );
}

/**
 * The checks run from the most basic gap to the least, because a number would mislead before the
 * place and the friends' plans are known. With 12 events, no home and no area label the result is
 * '12 событий · Вся Россия'; with either a home or an area, just '12 событий'.
 */
function countText(feed: DiscoveryFeed): string {
  if (!feed.isReady) return 'Загружаем место…';
  if (feed.needsHome) return 'Выберите место катания';
  if (feed.friendsPending) return 'Проверяем планы…';
  const isEverywhere = !feed.home.homeArea && !areaLabel(feed.filters);
  return `${feed.selection.length} событий${isEverywhere ? ' · Вся Россия' : ''}`;
}

/**
 * The count is a polite live region, so a screen reader announces a new number after the filters
 * change without interrupting.
 */
function CountRow({ feed, onOpen }: FeedHeaderProps) {
  const { sort, period } = feed.filters;
  // For past events, sorting by date gets its own wording instead of the usual label; other
  // combinations use sortLabels.
  const isLatest = sort === 'date' && period === 'past';
  return (
    <View style={sheet.count}>
      <Text accessibilityLiveRegion="polite" style={sheet.countText}>
        {countText(feed)}
      </Text>
      <Tap
        accessibilityLabel="Выбрать сортировку событий"
        disabled={!feed.isHydrated}
        onPress={() => onOpen('sort')}
        style={({ pressed }) => [sheet.sort, pressed && sheet.pressed]}
      >
        <Text style={sheet.sortText}>{isLatest ? 'Недавние по дате' : sortLabels[sort]}</Text>
        <Icon name="expand" size={18} color={COLORS.textSecondary} />
      </Tap>
    </View>
  );
}

/**
 * The field is at least 52 high with a border of 1 on both sides, which leaves the 50 that 'query'
 * asks for. The negative margin of 'count' takes back part of the gap around it, since its sort
 * button already has the height of a full touch target.
 */
const sheet = StyleSheet.create({
  home: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  badge: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.card,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: ACCENT_TINT,
  },
  fill: { flex: 1, minWidth: 0 },
  overline: { ...TYPE.caption, fontWeight: '600', letterSpacing: 0.4 },
  pressed: { opacity: OPACITY.pressed },
  row: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  rowText: { ...TYPE.body, flex: 1, paddingVertical: SPACE.s },
  search: { flexDirection: 'row', gap: SPACE.s },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  query: {
    flex: 1,
    minWidth: 0,
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
  },
  queryText: { ...TYPE.title, flex: 1, fontWeight: '400', color: COLORS.textSecondary },
  typed: { color: COLORS.text },
  count: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: SPACE.m,
    marginVertical: -SPACE.xs,
  },
  countText: { ...TYPE.strong, ...TABULAR, flexShrink: 1 },
  sort: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  sortText: { ...TYPE.body, color: COLORS.textSecondary },
});
