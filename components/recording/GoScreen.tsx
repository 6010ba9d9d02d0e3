import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { ProfileButton } from '@/components/header/ProfileButton';
import { ErrorText } from '@/components/ui/ErrorText';
import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { motorcycleName } from '@/lib/motorcycles/motorcycle';
import { useMapLayout } from '@/lib/map/mapLayout';
import { useParticipantsPanel } from '@/lib/recording/participantsPanel';
import { useRecordingSelection } from '@/lib/recording/recordingSelection';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { ParticipantsButton } from './ParticipantsButton';
import { RecordingMap } from './RecordingMap';
import { RideMotorcyclePicker } from './RideMotorcyclePicker';
import { RideParticipantsSheet } from './RideParticipantsSheet';
import { RideSos } from './RideSos';
import { useBoundGroup } from './useBoundGroup';
import { useRideStart } from './useRideStart';

/** The ride tab: the next ride is prepared and started here. */
export function GoScreen() {
  const identity = useSocialAuthIdentity();
  return <Go key={identity} accountId={identity ?? null} />;
}

function Go({ accountId }: { accountId: string | null }) {
  const { landscape, ridePanelWidth } = useMapLayout();
  const insets = useSafeAreaInsets();
  const isRecording = useSessionStore((state) => state.isRecording);
  const selection = useRecordingSelection((state) => state.context);
  const group = useBoundGroup();
  const ride = useRideStart(accountId);
  const eventId = selection.kind === 'event' ? selection.id : null;
  const title = isRecording ? 'Вернуться к заезду' : 'Начать заезд';

  return (
    <View style={[sheet.screen, landscape && sheet.sideways]}>
      <View style={sheet.map}>
        <RecordingMap
          points={NO_POINTS}
          showGroup={group !== null}
          eventId={group?.eventId ?? eventId}
          topInset={insets.top}
          bottomInset={landscape ? insets.bottom : RADIUS.sheet}
          compactControls={landscape}
        />
        <View pointerEvents="box-none" style={[sheet.top, { top: insets.top + SPACE.m }]}>
          <View pointerEvents="box-none" style={sheet.buttons}>
            <View style={sheet.profile}>
              <ProfileButton />
            </View>
            {group || eventId ? (
              <ParticipantsButton
                count={group?.members.length}
                onPress={() => useParticipantsPanel.getState().open(eventId)}
              />
            ) : null}
          </View>
          <RideSos />
        </View>
      </View>
      <View
        style={[
          sheet.panel,
          landscape
            ? [
                sheet.beside,
                {
                  width: ridePanelWidth + insets.right,
                  paddingRight: SPACE.l + insets.right,
                  paddingTop: insets.top + SPACE.l,
                  paddingBottom: insets.bottom + SPACE.l,
                },
              ]
            : sheet.below,
        ]}
      >
        <ScrollView
          style={landscape ? sheet.filling : sheet.fitting}
          contentContainerStyle={sheet.list}
        >
          {isRecording ? null : (
            <>
              <MotorcycleRow
                name={
                  ride.motorcycle
                    ? motorcycleName(ride.motorcycle)
                    : ride.motorcycles.length > 0
                      ? 'Выберите мотоцикл'
                      : 'Мотоцикл не указан'
                }
                isChosen={ride.motorcycle !== null}
                onPress={() => ride.setPickerOpen(true)}
              />
              {selection.kind === 'personal' ? null : (
                <Text numberOfLines={2} style={sheet.selection}>
                  {selection.title}
                </Text>
              )}
            </>
          )}
          <ErrorText tone="warning" text={ride.error} />
        </ScrollView>
        <Tap
          accessibilityLabel={title}
          accessibilityState={{ busy: ride.busy }}
          disabled={ride.busy}
          onPress={() => void ride.start()}
          style={({ pressed }) => [
            sheet.start,
            pressed && sheet.pressed,
            ride.busy && sheet.starting,
          ]}
        >
          {ride.busy ? (
            <ActivityIndicator color={COLORS.text} />
          ) : (
            <FitText style={sheet.startText}>{title}</FitText>
          )}
        </Tap>
      </View>
      <RideMotorcyclePicker
        visible={ride.isPickerOpen}
        selected={ride.motorcycle?.id ?? null}
        onSelect={ride.choose}
        onClose={() => ride.setPickerOpen(false)}
      />
      {/* Last, and so over the other: a push leads to who calls for help. */}
      <RideParticipantsSheet />
    </View>
  );
}

/** One list for good: the map reads a new one anew. */
const NO_POINTS: readonly never[] = [];

interface MotorcycleRowProps {
  name: string;
  isChosen: boolean;
  onPress: () => void;
}

function MotorcycleRow({ name, isChosen, onPress }: MotorcycleRowProps) {
  const spoken = useSpokenValue(name);
  return (
    <Tap
      accessibilityLabel="Выбрать мотоцикл из гаража"
      {...spoken.props}
      onPress={onPress}
      style={sheet.motorcycle}
    >
      <Icon name="motorcycle" color={COLORS.textSecondary} />
      <View style={sheet.motorcycleText}>
        <Text style={sheet.motorcycleLabel}>Мотоцикл из гаража</Text>
        <Text numberOfLines={2} style={TYPE.title}>
          {name}
        </Text>
      </View>
      <Text style={sheet.change}>{isChosen ? 'Изменить ›' : 'Выбрать ›'}</Text>
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  sideways: { flexDirection: 'row' },
  map: { flex: 1 },
  top: { position: 'absolute', left: SPACE.m, right: 76, gap: SPACE.s },
  buttons: { flexDirection: 'row', gap: SPACE.s },
  profile: { ...MAP_CONTROL_STYLE, borderRadius: RADIUS.pill },
  panel: { gap: SPACE.m, paddingHorizontal: SCREEN_EDGE, backgroundColor: COLORS.surface },
  below: {
    maxHeight: '60%',
    marginTop: -RADIUS.sheet,
    paddingVertical: SPACE.l,
    borderTopLeftRadius: RADIUS.sheet,
    borderTopRightRadius: RADIUS.sheet,
  },
  beside: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: COLORS.border },
  filling: { flex: 1 },
  fitting: { flexGrow: 0, flexShrink: 1 },
  list: { gap: SPACE.m },
  motorcycle: {
    minHeight: TARGET.ride,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  motorcycleText: { flex: 1, minWidth: 120 },
  // Grey would be too faint on this surface.
  motorcycleLabel: { ...TYPE.caption, color: COLORS.text },
  change: { ...TYPE.strong, marginLeft: 'auto' },
  selection: { ...TYPE.body, color: COLORS.textSecondary },
  start: {
    minHeight: TARGET.ride,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.accent,
  },
  startText: { ...TYPE.section, fontWeight: '700', textAlign: 'center' },
  starting: { opacity: 0.5 },
  pressed: { opacity: OPACITY.pressed },
});
