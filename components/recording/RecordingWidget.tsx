import { router, usePathname, useSegments } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Tap } from '@/components/ui/Tap';
import { SCREEN_EDGE, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useDrawnState } from '@/lib/platform/useDrawnState';
import { useOwnCall } from '@/lib/recording/ownCall';
import { rememberRideReturn } from '@/lib/recording/rideReturn';
import { formatRideKilometres } from '@/lib/recording/rideStats';
import { useShownTime } from '@/lib/recording/shownTime';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { openActiveRide } from './openActiveRide';

/** Screens that show the ride themselves, or are about to join it. */
function showsRide(path: string): boolean {
  return (
    path === '/recording/active' ||
    path === '/recording/group' ||
    path.startsWith('/recording/invitation/') ||
    path.endsWith('/go')
  );
}

interface RecordingWidgetProps {
  /** Above the tab bar, or below all other screens: only one of the two shows at a time. */
  placement?: 'stack' | 'tabs';
}

/** The bar that leads back to the running ride, or to an open call for help, from any screen. */
export function RecordingWidget({ placement = 'stack' }: RecordingWidgetProps) {
  const accountId = useSocialAuthIdentity();
  const path = usePathname();
  const area: string | undefined = useSegments()[0];
  const hasRide = useSessionStore(
    ({ isRecording, ownerId }) => isRecording && !!accountId && ownerId === accountId,
  );

  useEffect(() => {
    if (accountId && area !== '(auth)') rememberRideReturn(accountId, path);
  }, [accountId, area, path]);

  const isInTabs = area === '(tabs)';
  if (area === '(auth)' || showsRide(path) || isInTabs !== (placement === 'tabs')) return null;
  const Bar = hasRide ? RideBar : SosBar;
  return <Bar reachesEdge={placement === 'stack'} />;
}

/** A call for help stays open after the ride, until its author closes it. */
function SosBar({ reachesEdge }: { reachesEdge: boolean }) {
  const insets = useSafeAreaInsets();
  if (!useOwnCall()) return null;
  return (
    <Tap
      accessibilityLabel="Открыть активный SOS"
      onPress={() => router.navigate('/recording/group')}
      style={[sheet.bar, reachesEdge && { paddingBottom: insets.bottom }]}
    >
      <View style={sheet.row}>
        <View style={[sheet.dot, { backgroundColor: COLORS.danger }]} />
        <Text numberOfLines={1} style={sheet.title}>
          SOS активен
        </Text>
        <Text style={sheet.onwards}>›</Text>
      </View>
    </Tap>
  );
}

function RideBar({ reachesEdge }: { reachesEdge: boolean }) {
  const insets = useSafeAreaInsets();
  const { isPaused, recoveryStatus, distance } = useDrawnState(useSessionStore);
  const { seconds: elapsed } = useDrawnState(useShownTime);
  const pausedTitle =
    recoveryStatus === 'interrupted' ? 'Запись не возобновилась' : 'Заезд на паузе';
  return (
    <Tap
      accessibilityLabel="Вернуться к заезду"
      accessibilityHint={isPaused ? 'Заезд на паузе' : 'Запись продолжается'}
      onPress={openActiveRide}
      style={[sheet.bar, reachesEdge && { paddingBottom: insets.bottom }]}
    >
      <View style={sheet.row}>
        <View
          style={[sheet.dot, { backgroundColor: isPaused ? COLORS.warning : COLORS.success }]}
        />
        <Text numberOfLines={1} style={sheet.title}>
          {isPaused ? pausedTitle : 'Заезд идёт'}
        </Text>
        <Text style={sheet.figure}>{Math.floor(elapsed / 60)} мин</Text>
        <Text style={sheet.figure}>{formatRideKilometres(distance)} км</Text>
        <Text style={sheet.onwards}>›</Text>
      </View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  bar: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  row: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SCREEN_EDGE,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  title: { ...TYPE.strong, flex: 1 },
  figure: { ...TYPE.strong, ...TABULAR, textAlign: 'right' },
  onwards: { ...TYPE.section, color: COLORS.accent },
});
