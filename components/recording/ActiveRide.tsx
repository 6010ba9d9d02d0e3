/*
 * Puts the running ride on screen: the map lies at the bottom, with the top bar, the SOS button,
 * the panel and the sheets over it. Figures and warnings come from useRideView, while pausing and
 * finishing go through the commands handed in by the parent. Whether the panel is expanded is
 * shared three ways: it shapes the panel, feeds the map's insets and is remembered for the
 * session. Landscape moves the status and warnings off the map and leaves them to the panel.
 */
import { router } from 'expo-router';
import { useIsFocused } from 'expo-router/react-navigation';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { MapLayoutView } from '@/components/map/MapLayoutView';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useAuthStore } from '@/lib/signIn/authStore';
import { COLORS } from '@/lib/config/palette';
import type { EventTarget } from '@/lib/db/eventTarget';
import { motorcycleName, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { useMapLayout } from '@/lib/map/mapLayout';
import { groupSummary } from '@/lib/recording/groupPresentation';
import { useOwnCall } from '@/lib/recording/ownCall';
import { isPanelOpen, rememberPanel } from '@/lib/recording/panelMemory';
import { useParticipantsPanel } from '@/lib/recording/participantsPanel';
import { useRideBinding } from '@/lib/recording/rideBinding';

import { Awake } from './Awake';
import { leaveActiveRide } from './leaveActiveRide';
import { ParticipantsButton } from './ParticipantsButton';
import { RecordingMap } from './RecordingMap';
import { RideInviteSheet } from './RideInviteSheet';
import { RidePanel } from './RidePanel';
import { RideParticipantsSheet } from './RideParticipantsSheet';
import { RideSos } from './RideSos';
import { RideStats } from './RideStats';
import { RideWarnings } from './RideWarnings';
import type { useRideCommands } from './useRideCommands';
import { useBoundGroup } from './useBoundGroup';
import { useRideMapInsets } from './useRideMapInsets';
import { useRideView } from './useRideView';

interface ActiveRideProps {
  sessionId: string;
  accountId: string;
  /**
   * Its title is shown in the panel. Only the kind 'event' also gives the map an event id and
   * offers the list of participants.
   */
  target: EventTarget | null;
  /**
   * Made by the parent, which reads the same finishing flag to keep this component mounted while
   * the ride is being saved.
   */
  commands: ReturnType<typeof useRideCommands>;
}

/** The running ride: its map under the status, the figures and what can be done. */
export function ActiveRide({ sessionId, accountId, target, commands }: ActiveRideProps) {
  const isFocused = useIsFocused();
  const { landscape } = useMapLayout();
  const insets = useSafeAreaInsets();
  // Read once, on mount. The parent keys this component by session, so another ride mounts anew
  // and reads its own remembered state.
  const [expanded, setExpanded] = useState(() => isPanelOpen(sessionId));
  const [isInviting, setInviting] = useState(false);
  // The remaining fields stay in view; its warnings are joined with the binding error below.
  const { session, motionPoint, clock, figures, speed, isBackgroundLost, ...view } =
    useRideView(sessionId);
  const group = useBoundGroup();
  const calledFrom = useOwnCall();
  const bindingError = useRideBinding((state) => state.error);
  // While set, a button over the panel leads to the invitation's page. It is pushed, so this
  // screen stays underneath in the stack.
  const pendingInvitation = useRideBinding((state) => state.pendingInvitation);
  // A new array is built, so the list that belongs to the view is left unchanged; the binding
  // error comes last.
  const warnings = bindingError ? [...view.warnings, bindingError] : view.warnings;
  // Goes through getState() and so does not subscribe: opening the panel does not by itself render
  // the whole ride again. Without an id, open() gets undefined.
  const openParticipants = (eventId?: string) => useParticipantsPanel.getState().open(eventId);
  // Gives the positions of the map's controls, the top bar and the panel from one place. The panel
  // reports its measured layout back through onPanelLayout, so that handler has to stay on the
  // panel's view.
  const layout = useRideMapInsets(landscape, expanded);
  // Looked for only among the account's own motorcycles. It is undefined when the ride names none
  // or the named one is not in the list, and its line is then left out.
  const motorcycle = ownMotorcycles(
    useAuthStore((state) => state.motorcycles),
    accountId,
  ).find(({ id }) => id === session.motorcycleId);

  // The company's title appears in portrait only. In landscape the status goes solely into the
  // panel's header, without that second line.
  const company = group && !landscape ? groupSummary(group, accountId).title : undefined;
  const status = <RideStatus paused={session.isPaused} company={company} />;
  // The same element serves two spots: above the panel in portrait, and as the panel's warning
  // prop in both orientations. With no warnings it is null and takes no room.
  const warningBlock =
    warnings.length > 0 ? (
      <RideWarnings texts={warnings} offerSettings={isBackgroundLost} floating={!landscape} />
    ) : null;

  // Later siblings lie over earlier ones, so the map comes first. The wrappers use box-none, which
  // lets touches between the controls reach the map. The screen is kept awake only while this page
  // has focus. A group's event id wins over the target's, and a paused ride turns following off.
  // With a group or a call in portrait the layer menu starts 176 below the top inset, so an inset
  // of 40 gives 216.
  return (
    <View style={sheet.screen}>
      {isFocused ? <Awake /> : null}
      <RecordingMap
        points={session.points}
        recordingId={sessionId}
        motionPoint={motionPoint}
        autoFollow={!session.isPaused}
        showGroup={group !== null}
        eventId={group?.eventId ?? (target?.kind === 'event' ? target.id : null)}
        layerMenuTopInset={(group || calledFrom) && !landscape ? insets.top + 176 : undefined}
        {...layout.map}
      />
      <View
        pointerEvents="box-none"
        style={[sheet.top, { top: insets.top + SPACE.s }, layout.topBar]}
      >
        {landscape ? null : <View style={sheet.status}>{status}</View>}
        {group ? (
          <ParticipantsButton count={group.members.length} onPress={() => openParticipants()} />
        ) : null}
        <Tap
          accessibilityLabel="В приложение"
          accessibilityHint="Свернуть заезд. Запись продолжится"
          onPress={leaveActiveRide}
          style={MAP_CONTROL_STYLE}
        >
          <Icon name="home" />
        </Tap>
      </View>
      {landscape ? null : (
        <View
          pointerEvents="box-none"
          style={[sheet.sos, { top: insets.top + 68, left: layout.topBar.left }]}
        >
          <RideSos />
        </View>
      )}
      <MapLayoutView
        pointerEvents="box-none"
        onLayout={layout.onPanelLayout}
        style={[landscape ? sheet.beside : sheet.below, layout.panel]}
      >
        {pendingInvitation ? (
          <Button
            title="Продолжить подключение к компании →"
            kind="accent"
            onPress={() => router.push(`/recording/invitation/${pendingInvitation}`)}
            style={sheet.joining}
          />
        ) : null}
        {landscape ? null : warningBlock}
        <RidePanel
          landscape={landscape}
          header={status}
          warning={warningBlock}
          accessory={group || calledFrom ? <RideSos compact /> : null}
          expanded={expanded}
          onExpand={(next) => {
            // Both are needed: the state redraws the panel and the insets now, the memory restores
            // the choice when the ride is mounted again.
            setExpanded(next);
            rememberPanel(sessionId, next);
          }}
          elapsed={clock}
          distance={figures.distance}
          speed={speed}
          paused={session.isPaused}
          busy={commands.finishing}
          resuming={commands.resuming}
          onPause={() => void commands.togglePause()}
          onInvite={() => setInviting(true)}
          onFinish={() => void commands.finish()}
        >
          <RideStats columns={landscape ? 3 : 2} {...figures} />
          {motorcycle || target ? (
            <View style={sheet.about}>
              {motorcycle ? <Text style={TYPE.strong}>{motorcycleName(motorcycle)}</Text> : null}
              {target ? <Text style={TYPE.caption}>{target.title}</Text> : null}
            </View>
          ) : null}
          {!group && target?.kind === 'event' ? (
            <Action title="Участники выезда →" onPress={() => openParticipants(target.id)} />
          ) : null}
        </RidePanel>
      </MapLayoutView>
      <RideInviteSheet visible={isInviting} group={group} onClose={() => setInviting(false)} />
      {/* Last, and so over the others: a push leads to who calls for help. */}
      <RideParticipantsSheet />
    </View>
  );
}

interface RideStatusProps {
  paused: boolean;
  /** Who rides along, in a few words. */
  company?: string;
}

/**
 * Text and colour both follow paused, so the state does not rest on colour alone. The polite live
 * region lets Android's screen reader announce a change without cutting off other speech.
 */
function RideStatus({ paused, company }: RideStatusProps) {
  return (
    <View accessibilityLiveRegion="polite" style={sheet.statusLines}>
      <FitText
        maxFontSizeMultiplier={1.2}
        style={[sheet.statusText, { color: paused ? COLORS.warning : COLORS.success }]}
      >
        {`● ${paused ? 'На паузе' : 'Запись идёт'}`}
      </FitText>
      {company ? (
        <Text maxFontSizeMultiplier={1.2} numberOfLines={1} style={TYPE.caption}>
          {company}
        </Text>
      ) : null}
    </View>
  );
}

/**
 * In status, width: undefined has to follow the spread: it cancels the width of the shared control
 * style, so that the box can grow along the bar.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  top: { position: 'absolute', flexDirection: 'row', gap: SPACE.s },
  status: {
    ...MAP_CONTROL_STYLE,
    width: undefined,
    flexGrow: 1,
    flexShrink: 1,
    alignItems: 'flex-start',
    paddingHorizontal: SPACE.m,
  },
  statusLines: { alignSelf: 'stretch' },
  statusText: { ...TYPE.title },
  sos: { position: 'absolute', right: 76 },
  joining: { marginHorizontal: SPACE.m, marginBottom: SPACE.s },
  below: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  beside: { position: 'absolute' },
  about: { paddingHorizontal: SPACE.xs },
});
