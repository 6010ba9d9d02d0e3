/*
 * Draws the exploration page as one list: the map, picked place, nearest goal and tabs scroll
 * along in its header, and the rows are places or badges. The data comes from useOwnExploration,
 * and progress, cities, badges and filtered places are derived from it on each render. The map and
 * the place rows both call pick, which sets the id that the map, card and rows read. Cards that
 * lead to badges switch the tab first and scroll in an effect after that render. Whether the
 * details overlay is open is decided by the caller.
 */
import { useEffect, useRef, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Icon } from '@/components/ui/Icon';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Segments } from '@/components/ui/Segments';
import { Skeleton } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { PAGE, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import { nextExplorationBadge } from '@/lib/exploration/badges';
import { ensureExploration } from '@/lib/exploration/exploration';
import {
  cityCollection,
  passportPlaces,
  progressByPlace,
  type PlaceFilters,
} from '@/lib/exploration/passportPlaces';
import {
  EMPTY_CATALOG,
  type ExplorationBadge,
  type ExplorationPlace,
} from '@/lib/exploration/records';

import { ExplorationMap } from './ExplorationMap';
import { GOAL_HEIGHT, NextGoal } from './NextGoal';
import { PassportDetails } from './PassportDetails';
import { PassportHero } from './PassportHero';
import { PassportPlaceCard } from './PassportPlaceCard';
import { BadgeRow, PlaceRow } from './PassportRows';
import { NO_FILTERS, PlaceTools } from './PlaceTools';
import { useOwnExploration } from './useOwnExploration';

const TABS = { places: 'Места', badges: 'Награды' } as const;
const SPOKEN_TABS = { places: 'Места исследования', badges: 'Награды исследования' } as const;
/**
 * The code below tests for one key and takes anything else for the other, so a third tab would
 * fall into the wrong branch of the list data, the header and the empty state.
 */
type Tab = keyof typeof TABS;

interface PassportProps {
  initialPlace: string | undefined;
  /**
   * Owned by the caller. The failure notice and the overlay's close button only ask for a change
   * through onDetails.
   */
  detailsOpen: boolean;
  onDetails: (open: boolean) => void;
}

/** What one account has explored: map, figures, places and badges. */
export function Passport({ initialPlace = '', detailsOpen, onDetails }: PassportProps) {
  const pageEnd = usePageEnd();
  const snapshot = useOwnExploration((state) => state.snapshot);
  // The fallbacks here cover a selector that gives null or undefined, so the code below can read
  // catalog.places and plain booleans without further checks.
  const catalog = useOwnExploration((state) => state.catalog) ?? EMPTY_CATALOG;
  const isConfirmed = useOwnExploration(({ confirmed }) => confirmed) ?? false;
  const isBusy = useOwnExploration(({ busy }) => busy) ?? false;
  const hasFailed = useOwnExploration(({ error }) => error !== '') ?? false;

  const list = useRef<FlatList<ExplorationPlace | ExplorationBadge>>(null);
  const [tab, setTab] = useState<Tab>('places');
  const [filters, setFilters] = useState<PlaceFilters>(NO_FILTERS);
  // Only the first render reads initialPlace; later picks replace it. The id is kept even while
  // the catalog doesn't hold it, so a place from the route becomes picked as soon as its catalog
  // entry arrives.
  const [pickedId, setPickedId] = useState(initialPlace);
  const [badgePlaceId, setBadgePlaceId] = useState('');
  // Goes up with each pick and each closing of the card. Picking the same place twice leaves
  // pickedId as it was, but the map still receives a new number, for example 2 after 1.
  const [focusRevision, setFocusRevision] = useState(0);
  // A ref, because a new position needs no render: the scroll effect reads it when it runs. It
  // holds the top of the tab switch as measured within the header.
  const listTop = useRef(0);
  // Counts requests to scroll to the badges. A flag would stay true after the first request, and
  // the second one wouldn't run the effect.
  const [leads, setLeads] = useState(0);

  // Runs once per mount. The result isn't used here; what the page shows comes through the
  // selectors above.
  useEffect(() => {
    void ensureExploration();
  }, []);

  const progress = progressByPlace(snapshot);
  // Searched in the whole catalog, not in the filtered places, so the card and the map keep the
  // picked place when a filter hides its row.
  const picked = catalog.places.find(({ id }) => id === pickedId);
  // The hero gets the visited count only when there is a snapshot and the catalog has places.
  // Until then it gets null and shows a dash, not a count that might read as zero cities.
  const cities = cityCollection(snapshot, catalog);
  const regions = catalog.places.filter(({ kind }) => kind === 'region');
  const allBadges = snapshot?.badges ?? [];
  const goal = nextExplorationBadge(allBadges);
  const places = passportPlaces(catalog, progress, filters);
  // With no badge place set the list holds all badges. The goal above is taken from allBadges, so
  // narrowing the list to one place doesn't change it.
  const badges = badgePlaceId
    ? allBadges.filter(({ placeId }) => placeId === badgePlaceId)
    : allBadges;
  // True only while there is nothing to show yet. A refresh over an existing snapshot keeps the
  // page as it is, without spinner or skeleton.
  const isLoading = !snapshot && isBusy;

  // Shared by the map and the place rows. It returns to the places tab and to the top, because the
  // map and the card are in the header and a tapped row may be far below them.
  const pick = (placeId: string) => {
    setPickedId(placeId);
    setFocusRevision((revision) => revision + 1);
    setTab('places');
    list.current?.scrollToOffset({ offset: 0, animated: true });
  };
  // Sets the place together with the tab. The tab switch passes an empty id, so choosing the
  // badges tab by hand lists all of them, even if a place's badges were shown before.
  const showBadges = (placeId: string) => {
    setBadgePlaceId(placeId);
    setTab('badges');
  };
  /** From a card above the list, which may lie below the screen. */
  const leadToBadges = (placeId: string) => {
    showBadges(placeId);
    // Must change on every call, also when the badges tab is already open, since the effect below
    // depends on this number alone.
    setLeads(leads + 1);
  };
  // Only now the list is as long as the badges need.
  useEffect(() => {
    // Scrolling inside leadToBadges would act on the old rows: with a short list of places the
    // offset could lie beyond the end. The effect runs after the badges are rendered, and the zero
    // check keeps the page at the top on mount.
    if (leads > 0) list.current?.scrollToOffset({ offset: listTop.current, animated: true });
  }, [leads]);

  const coverage = snapshot?.coverage ?? null;
  // A picked place is enough for a map, even without any coverage. Without both, the hero gets
  // null and shows its own picture, and the legend below is left out.
  const hasMap = coverage !== null || picked !== undefined;
  const header = (
    <View style={sheet.header}>
      <PassportHero
        snapshot={snapshot}
        visitedCities={snapshot && catalog.places.length ? cities.visited : null}
        isConfirmed={isConfirmed}
        isLoading={isLoading}
        map={
          hasMap ? (
            <ExplorationMap
              coverage={coverage}
              place={picked}
              focusRevision={focusRevision}
              onPlacePress={pick}
            />
          ) : null
        }
      />
      {hasFailed ? <Failure hasProgress={!!snapshot} onPress={() => onDetails(true)} /> : null}
      {hasMap ? (
        <Text style={TYPE.caption}>
          Цветная карта — открытая территория. Почти чёрная — ещё не исследована. Точки — посещённые
          города.
          {picked ? ' Золотая граница — выбранное место.' : ' Нажмите на город, чтобы выбрать его.'}
        </Text>
      ) : null}
      {picked ? (
        <PassportPlaceCard
          place={picked}
          progress={progress.get(picked.id)}
          onClose={() => {
            setPickedId('');
            // Closing the card also raises the revision, so the map gets a new number along with
            // the missing place.
            setFocusRevision(focusRevision + 1);
          }}
          onBadges={() => leadToBadges(picked.id)}
        />
      ) : null}
      {goal ? (
        <NextGoal badge={goal} onPress={() => leadToBadges('')} />
      ) : isLoading ? (
        <Skeleton height={GOAL_HEIGHT} radius={RADIUS.card} />
      ) : null}
      <View onLayout={({ nativeEvent }) => (listTop.current = nativeEvent.layout.y)}>
        <Segments
          label="Что показать"
          options={TABS}
          spoken={SPOKEN_TABS}
          value={tab}
          onChange={(next) => (next === 'badges' ? showBadges('') : setTab(next))}
        />
      </View>
      {tab === 'places' ? (
        <PlaceTools
          filters={filters}
          onChange={setFilters}
          regions={regions}
          count={snapshot && places.length}
        />
      ) : (
        <BadgeHeading
          place={
            badgePlaceId &&
            (catalog.places.find(({ id }) => id === badgePlaceId)?.name ?? 'выбранное место')
          }
          count={badges.length}
          onAll={() => setBadgePlaceId('')}
        />
      )}
    </View>
  );

  // The rows are of two types, told apart by the target property: an item that has it is drawn as
  // a badge. A place must therefore never gain a field of that name. An empty list stays blank
  // during the first load, so no row message claims that there are no places.
  return (
    <>
      <FlatList
        ref={list}
        data={tab === 'places' ? places : badges}
        keyExtractor={({ id }) => id}
        initialNumToRender={12}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[sheet.page, pageEnd]}
        ListHeaderComponent={header}
        ListEmptyComponent={isLoading ? null : <NothingHere tab={tab} filters={filters} />}
        renderItem={({ item }) =>
          'target' in item ? (
            <BadgeRow badge={item} isConfirmed={isConfirmed} />
          ) : (
            <PlaceRow
              place={item}
              isVisited={progress.get(item.id)?.visited ?? false}
              isPicked={item.id === pickedId}
              onPress={() => pick(item.id)}
            />
          )
        }
      />
      <OverlayPresence>
        {detailsOpen ? (
          <PassportDetails
            snapshot={snapshot}
            catalog={catalog}
            place={picked}
            progress={picked && progress.get(picked.id)}
            areAllCitiesKnown={cities.total !== null}
            onClose={() => onDetails(false)}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

/**
 * Leads to the details sheet, which holds the error text and the refresh button. The wording
 * depends on whether a snapshot is there: with one, the page still shows its figures.
 */
function Failure({ hasProgress, onPress }: { hasProgress: boolean; onPress: () => void }) {
  return (
    <Tap
      accessibilityLabel="Подробнее об обновлении исследований"
      onPress={onPress}
      style={sheet.failure}
    >
      <Icon name="offline" size={20} color={COLORS.warning} />
      <Text style={sheet.failureText}>
        {hasProgress
          ? 'Показан сохранённый прогресс'
          : 'Карта пока недоступна. Попробуйте обновить.'}
      </Text>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

interface BadgeHeadingProps {
  /** Empty while the badges of all places are listed. */
  place: string;
  /**
   * Shown only in the heading for all badges; with a place set, the heading names the place
   * instead.
   */
  count: number;
  onAll: () => void;
}

/**
 * If the catalog doesn't hold the place, Passport passes a general wording, so the heading still
 * tells that the list is narrowed and the way back to all badges stays.
 */
function BadgeHeading({ place, count, onAll }: BadgeHeadingProps) {
  return (
    <View style={sheet.badgeHeading}>
      <Text accessibilityRole="header" style={sheet.heading}>
        {place ? `Награды места: ${place}` : `Все награды · ${count}`}
      </Text>
      {place ? (
        <Action title="Все награды" accessibilityLabel="Показать все награды" onPress={onAll} />
      ) : null}
    </View>
  );
}

/**
 * Picks the message by the likeliest reason for an empty list. The badges tab comes first, because
 * the place filters have no effect there.
 */
function NothingHere({ tab, filters }: { tab: Tab; filters: PlaceFilters }) {
  if (tab === 'badges') {
    return (
      <EmptyState
        icon="trophy"
        title="Новые открытия — новые награды"
        text="Записывайте поездки и открывайте территории."
      />
    );
  }
  // Goes before the check of the visit filter. A search among visited places that finds nothing
  // says that the place wasn't found, not that the rider has no places yet.
  if (filters.search || filters.regionId) {
    return (
      <EmptyState
        icon="search"
        title="Место не найдено"
        text="Проверьте название, регион и фильтр посещения."
      />
    );
  }
  // Reached only without search and region, so an empty list of visited places means there are
  // none to show yet.
  return filters.visit === 'visited' ? (
    <EmptyState
      icon="place"
      title="Здесь будут ваши места"
      text="Каждая поездка добавляет что-то своё на карту."
    />
  ) : (
    <EmptyState
      icon="place"
      title="Новые места скоро появятся"
      text="Попробуйте другой фильтр или загляните позже."
    />
  );
}

const sheet = StyleSheet.create({
  page: { ...PAGE, paddingTop: SPACE.s },
  header: { gap: SPACE.l, paddingBottom: SPACE.m },
  failure: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  failureText: { ...TYPE.body, flex: 1 },
  badgeHeading: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
  heading: { ...TYPE.title, flex: 1 },
});
