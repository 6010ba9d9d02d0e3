/*
 * Draws the tab switcher and turns a press into navigation. The navigator hands in its route
 * state, TABS gives the entries and their order, and the two are matched by route name, both for a
 * press and for marking the selected tab. The same items fill either layout: a rail at the left
 * that takes in the screen's insets, or a bottom bar with the recording widget above it.
 */
import type { BottomTabBarProps } from 'expo-router/js-tabs';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { GoButton } from '@/components/recording/GoButton';
import { RecordingWidget } from '@/components/recording/RecordingWidget';
import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { COLORS } from '@/lib/config/palette';
import { sidebarLeftInset } from '@/lib/map/mapLayout';
import { useOrientationState } from '@/lib/orientation/orientation';

import { TABS, type TabEntry } from './tabs';

/**
 * Without the bottom inset, which is added as padding: with an inset of 34 the bar is 94 high.
 */
const BAR_HEIGHT = 60;
const RAIL_WIDTH = 80;

type TabBarProps = BottomTabBarProps & { landscape: boolean };

/** The five tabs: a bar at the bottom, in landscape a rail at the left. */
export function TabBar({ state, navigation, landscape }: TabBarProps) {
  const insets = useSafeAreaInsets();
  const screen = useOrientationState((orientation) => orientation.screen);

  // Looks the route up by name, because the navigator's order may differ from that of TABS. With
  // no such route findIndex gives -1, routes[-1] is undefined, and the press does nothing.
  const press = (tab: TabEntry) => {
    const index = state.routes.findIndex((route) => route.name === tab.name);
    const route = state.routes[index];
    if (!route) return;
    // Sent before the focus check, so that listeners hear a press on the open tab too. It has to
    // be cancellable: the listener of the ride tab calls preventDefault when it opens the running
    // ride itself, and the switch below is then skipped.
    const event = navigation.emit({
      type: 'tabPress',
      target: route.key,
      canPreventDefault: true,
    });
    if (state.index !== index && !event.defaultPrevented) {
      navigation.navigate(route.name, route.params);
    }
  };

  // On a route without an entry in TABS, such as the profile, no tab is marked as selected.
  const focused = state.routes[state.index]?.name;
  const items = TABS.map((tab) => (
    <TabItem key={tab.name} tab={tab} selected={tab.name === focused} onPress={() => press(tab)} />
  ));

  if (landscape) {
    const start = sidebarLeftInset('android', screen, insets.left);
    return (
      <View
        accessibilityRole="tablist"
        style={[
          sheet.rail,
          {
            width: RAIL_WIDTH + start,
            paddingLeft: start,
            paddingTop: insets.top,
            paddingBottom: insets.bottom,
          },
        ]}
      >
        {items}
      </View>
    );
  }
  return (
    <View style={sheet.surface}>
      <RecordingWidget placement="tabs" />
      <View
        accessibilityRole="tablist"
        style={[sheet.bar, { height: BAR_HEIGHT + insets.bottom, paddingBottom: insets.bottom }]}
      >
        {items}
      </View>
    </View>
  );
}

function TabItem({
  tab,
  selected,
  onPress,
}: {
  tab: TabEntry;
  selected: boolean;
  onPress: () => void;
}) {
  const color = selected ? COLORS.accent : COLORS.textSecondary;
  return (
    <Tap
      accessibilityRole="tab"
      accessibilityLabel={tab.label}
      accessibilityState={{ selected }}
      aria-selected={selected}
      onPress={onPress}
      style={sheet.item}
    >
      {tab.name === 'go' ? <GoButton color={color} /> : <Icon name={tab.icon} color={color} />}
      <FitText maxFontSizeMultiplier={1.15} minimumFontScale={0.8} style={[sheet.label, { color }]}>
        {tab.title}
      </FitText>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  surface: { backgroundColor: COLORS.background },
  bar: {
    flexDirection: 'row',
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  rail: {
    justifyContent: 'space-around',
    borderRightWidth: StyleSheet.hairlineWidth,
    borderRightColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  item: { flex: 1, minHeight: 52, alignItems: 'center', justifyContent: 'center', gap: 3 },
  label: { fontSize: 11, lineHeight: 14, fontWeight: '500' },
});
