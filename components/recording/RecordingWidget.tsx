/*
 * Draws a bar that returns the rider to a running ride or, when there is none, to their own open
 * SOS. The outer component decides from the route, the placement and the owner of the ride whether
 * a bar belongs here, and hands over to one of two variants, which read their own data and share
 * one layout. On the way it also records the current screen for the account, which is what leaving
 * the ride later relies on.
 */
import { router, usePathname, useSegments } from 'expo-router';
import { useEffect, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Icon } from '@/components/ui/Icon';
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
  // The invitation check ends in a slash, so it matches a path with an id after it. The last check
  // goes by the ending, so `/go` matches with or without something before it.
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
  // The root route has no segments, so this can be undefined; such a screen counts as outside the
  // tabs.
  const area: string | undefined = useSegments()[0];
  // A ride counts just for the account that owns it. The check for an account comes first because
  // a missing account and a missing owner could otherwise compare as equal.
  const hasRide = useSessionStore(
    ({ isRecording, ownerId }) => isRecording && !!accountId && ownerId === accountId,
  );

  // This stands before the early return so that screens without a bar are reported too. Sign-in
  // screens are left out, or leaving the ride could lead back to one of them.
  useEffect(() => {
    if (accountId && area !== '(auth)') rememberRideReturn(accountId, path);
  }, [accountId, area, path]);

  const isInTabs = area === '(tabs)';
  // The last test lets one placement through per screen. On `/events` inside the tabs, `isInTabs`
  // is true: the stack bar gets true !== false and hides, the tabs bar gets true !== true and
  // stays.
  if (area === '(auth)' || showsRide(path) || isInTabs !== (placement === 'tabs')) return null;
  // A running ride takes precedence over an open SOS. Each variant is its own component, so its
  // hooks run just while that variant is mounted.
  const Content = hasRide ? RideBar : SosBar;
  return <Content reachesEdge={placement === 'stack'} />;
}

/** A call for help stays open after the ride, until its author closes it. */
function SosBar({ reachesEdge }: { reachesEdge: boolean }) {
  if (!useOwnCall()) return null;
  return (
    <Bar
      title="SOS активен"
      color={COLORS.danger}
      label="Открыть активный SOS"
      reachesEdge={reachesEdge}
      onPress={() => router.navigate('/recording/group')}
    />
  );
}

function RideBar({ reachesEdge }: { reachesEdge: boolean }) {
  const { isPaused, recoveryStatus, distance } = useDrawnState(useSessionStore);
  const { seconds: elapsed } = useDrawnState(useShownTime);
  // Used just while the ride is paused: an interrupted recovery without a pause still reads as a
  // running ride.
  const pausedTitle =
    recoveryStatus === 'interrupted' ? 'Запись не возобновилась' : 'Заезд на паузе';
  return (
    <Bar
      title={isPaused ? pausedTitle : 'Заезд идёт'}
      color={isPaused ? COLORS.warning : COLORS.success}
      label="Вернуться к заезду"
      hint={isPaused ? 'Заезд на паузе' : 'Запись продолжается'}
      reachesEdge={reachesEdge}
      onPress={openActiveRide}
    >
      <Text style={sheet.figure}>{Math.floor(elapsed / 60)} мин</Text>
      <Text style={sheet.figure}>{formatRideKilometres(distance)} км</Text>
    </Bar>
  );
}

interface BarProps {
  title: string;
  /** Of the dot before the title. */
  color: string;
  /** For screen readers. */
  label: string;
  hint?: string;
  /** Nothing lies between it and the phone's own buttons. */
  reachesEdge: boolean;
  onPress: () => void;
  children?: ReactNode;
}

/**
 * The bottom inset is added as padding inside the bar, so its background reaches the screen edge
 * while the row stays above the system buttons. In the tabs the tab bar lies below, and the inset
 * would leave an empty strip.
 */
function Bar({ title, color, label, hint, reachesEdge, onPress, children }: BarProps) {
  const insets = useSafeAreaInsets();
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint={hint}
      onPress={onPress}
      style={[sheet.bar, reachesEdge && { paddingBottom: insets.bottom }]}
    >
      <View style={sheet.row}>
        <View style={[sheet.dot, { backgroundColor: color }]} />
        <Text numberOfLines={1} style={sheet.title}>
          {title}
        </Text>
        {children}
        <Icon name="chevron" size={20} color={COLORS.accent} />
      </View>
    </Tap>
  );
}

/**
 * The title alone stretches and is cut to one line, so a long title gives way before the figures
 * and the chevron do.
 */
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
});
