/*
 * Puts the search together as a modal window: field, tabs, notices, progress and results, all fed
 * by one call of useUnifiedSearch. Typed text goes into that hook, which hands a query to
 * CitySearchSource; the source draws beside the panel in the tree and reports towns or a failure
 * back to the hook. In portrait the panel fills the window and the notices stay fixed above the
 * results. In landscape it is a side panel beside a tappable area that closes it, and the notices
 * scroll with the results to save height.
 */
import { useRef } from 'react';
import {
  ActivityIndicator,
  Keyboard,
  ScrollView,
  StyleSheet,
  Text,
  TextInput,
  View,
} from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { IconButton } from '@/components/ui/IconButton';
import { KeyboardAvoider, KeyboardFooter, typeInNewWindow } from '@/components/ui/keyboard';
import { PageModal } from '@/components/ui/PageModal';
import { COLUMN, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { SearchField } from '@/components/ui/SearchField';
import { Tap } from '@/components/ui/Tap';
import { useCloseOnBack } from '@/components/ui/useCloseOnBack';
import { useWindowInsets } from '@/components/ui/useWindowInsets';
import { COLORS } from '@/lib/config/palette';
import { MAP_MODAL_ORIENTATIONS, useMapLayout } from '@/lib/map/mapLayout';
import type { RankedDocument, SearchDocument } from '@/lib/search/searchDocument';

import { CitySearchSource } from './CitySearchSource';
import { CONTEXTS, TABS, type SearchContext } from './searchContexts';
import { EventContextLine, SearchNotices, type EventContextLineProps } from './SearchNotices';
import { CitySourceLink, SearchResults } from './SearchResults';
import { useUnifiedSearch, type UnifiedSearch } from './useUnifiedSearch';

export interface UnifiedMapSearchProps extends EventContextLineProps {
  /** Empty where only towns and regions are picked. Keep the records while their data stays. */
  documents: readonly SearchDocument[];
  /** Longitude, latitude: of equal results, the nearer comes first. */
  origin?: [number, number];
  /**
   * Picks the texts, tabs and accepted results; "map" when left out.
   */
  context?: SearchContext;
  /**
   * Read only when the screen mounts, so a later change has no effect.
   */
  initialQuery?: string;
  /**
   * While true, the tabs for everything and for events stay busy even after the towns have
   * arrived.
   */
  eventsLoading?: boolean;
  /** What the caller could not load. */
  error?: string;
  /** In the context "events": the events that the caller's filters let through. */
  scopedEvents?: readonly SearchDocument[];
  /**
   * Receives the typed text. Without it, the button for all events isn't offered.
   */
  onSearchEvents?: (text: string) => void;
  /**
   * Choosing a row doesn't call onClose, so the caller has to unmount the search itself if it
   * should go.
   */
  onChoose: (result: RankedDocument) => void;
  onClose: () => void;
}

/** The app's one search: towns, regions, events and places. Mount it to open it. */
export function UnifiedMapSearch(props: UnifiedMapSearchProps) {
  const { documents, scopedEvents, origin, error, onChoose, onClose, onSearchEvents } = props;
  const { context = 'map', initialQuery = '', eventsLoading = false } = props;
  // The records and the filtered events are passed on as they are. The hook prepares the records
  // again whenever the array is a new one, so the caller should keep its identity.
  const search = useUnifiedSearch({
    documents,
    scopedEvents,
    context,
    initialQuery,
    origin,
    eventsLoading,
  });
  const { landscape, mapPanelWidth } = useMapLayout();
  const insets = useWindowInsets();
  // Lets the window put the cursor into the field once it is shown.
  const input = useRef<TextInput>(null);
  const rules = CONTEXTS[context];

  // The one way out for the back button, the header, the field and the area beside the panel, so
  // the keyboard is dismissed in each case.
  const close = () => {
    Keyboard.dismiss();
    onClose();
  };
  useCloseOnBack(true, close);
  // The filters touch only events, so their line is left out on the tabs for towns and places. In
  // the events context it also stands on the tab for everything, because the filtered events are
  // listed there too.
  const showsEvents = search.tab === 'events' || (context === 'events' && search.tab === 'all');
  // Built once and placed by orientation: in a fixed block in portrait, or as the head of the
  // scrolling list in landscape. The notice about towns is held back on the places tab, which
  // doesn't use them.
  const notices = (
    <>
      {showsEvents ? <EventContextLine {...props} /> : null}
      <SearchNotices
        error={error}
        citiesFailed={search.citiesFailed && search.tab !== 'places'}
        onRetryCities={search.retryCities}
        compact={landscape}
      />
    </>
  );

  // In landscape the width grows by the right inset and the same inset is added as padding, so the
  // usable width stays mapPanelWidth. CitySearchSource is keyed by the attempt: a retry changes
  // the key, React mounts a fresh source, and the lookup starts over.
  return (
    <PageModal
      label="Поиск"
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}
      onShow={() => typeInNewWindow(input)}
      onRequestClose={close}
    >
      <View style={sheet.window}>
        {landscape ? (
          <Tap accessibilityLabel="Закрыть поиск" onPress={close} style={sheet.beside} />
        ) : null}
        <KeyboardAvoider
          style={[
            sheet.panel,
            { paddingTop: insets.top + SPACE.s },
            landscape
              ? { width: mapPanelWidth + insets.right, paddingRight: insets.right }
              : sheet.full,
          ]}
        >
          <KeyboardFooter least={0} style={[sheet.column, landscape && sheet.narrow]}>
            <View style={sheet.top}>
              {landscape ? null : <SearchHeader scope={rules.scope} onClose={close} />}
              <SearchField
                ref={input}
                label={rules.fieldLabel}
                placeholder={rules.placeholder}
                text={search.text}
                onChange={search.type}
                onBack={landscape ? close : undefined}
              />
            </View>
            {rules.hasTabs ? <SearchTabs search={search} /> : null}
            {landscape ? null : <View style={sheet.top}>{notices}</View>}
            <Progress search={search} />
            <SearchResults
              search={search}
              context={context}
              error={error}
              onChoose={onChoose}
              onSearchEvents={onSearchEvents}
              above={landscape ? notices : null}
              below={landscape ? <CitySourceLink /> : null}
            />
            {landscape ? null : <CitySourceLink />}
          </KeyboardFooter>
        </KeyboardAvoider>
      </View>
      <CitySearchSource key={search.attempt} {...search.citySource} />
    </PageModal>
  );
}

/**
 * Portrait only. In landscape the field carries the back button instead, which saves a row.
 */
function SearchHeader({ scope, onClose }: { scope: string; onClose: () => void }) {
  return (
    <View style={sheet.header}>
      <IconButton icon="back" label="Закрыть поиск" onPress={onClose} />
      <View style={sheet.heading}>
        <Text accessibilityRole="header" style={TYPE.section}>
          Поиск
        </Text>
        <Text style={TYPE.caption}>{scope}</Text>
      </View>
    </View>
  );
}

function SearchTabs({ search }: { search: UnifiedSearch }) {
  // Needed to scroll the row from the layout callback of a tab.
  const row = useRef<ScrollView>(null);
  // A tab scrolls itself into view when it is laid out, not when it is pressed. Subtracting
  // SCREEN_EDGE keeps the side padding visible: the first tab lies at x = SCREEN_EDGE, so it
  // scrolls to 0.
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={sheet.tabs}
      style={sheet.tabRow}
    >
      {TABS.map(({ key, title }) => (
        <View
          key={key}
          onLayout={({ nativeEvent: { layout } }) => {
            // The row may begin with a tab that lies outside a narrow screen.
            if (search.tab === key)
              row.current?.scrollTo({ x: layout.x - SCREEN_EDGE, animated: false });
          }}
        >
          <Choice
            label={title}
            selected={search.tab === key}
            onPress={() => search.selectTab(key)}
          />
        </View>
      ))}
    </ScrollView>
  );
}

/** Keeps its height, so that the results stay in place when the last ones have arrived. */
function Progress({ search }: { search: UnifiedSearch }) {
  // Once settled, the search can be busy only with towns or events still loading, so the text
  // speaks of adding to the results. Before that, it is still waiting for the pause in typing.
  return (
    <View accessibilityLiveRegion="polite" style={sheet.progress}>
      {search.busy ? (
        <>
          <ActivityIndicator size="small" color={COLORS.accent} />
          <Text style={TYPE.caption}>{search.settled ? 'Дополняем результаты…' : 'Ищем…'}</Text>
        </>
      ) : null}
    </View>
  );
}

/**
 * A ScrollView grows and shrinks by default. The zeros in tabRow hold the tab row at its own
 * height, so the results get the remaining space.
 */
const sheet = StyleSheet.create({
  window: { flex: 1, flexDirection: 'row' },
  beside: { flex: 1 },
  panel: { backgroundColor: COLORS.background },
  full: { flex: 1 },
  column: { flex: 1, ...COLUMN },
  narrow: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: COLORS.border },
  top: { paddingHorizontal: SCREEN_EDGE, gap: SPACE.s },
  header: { flexDirection: 'row', alignItems: 'center', marginLeft: -SPACE.m },
  heading: { flex: 1 },
  tabRow: { flexGrow: 0, flexShrink: 0 },
  tabs: { gap: SPACE.s, paddingHorizontal: SCREEN_EDGE, paddingVertical: SPACE.m },
  progress: {
    height: 28,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SCREEN_EDGE,
  },
});
