import Tabs from 'expo-router/js-tabs';
import { Platform, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import { useMapLayout } from '@/lib/map/mapLayout';
import { AppHeader } from '@/components/header/AppHeader';
import { endTabVisit, useWayBackToPage } from '@/components/header/tabVisit';

import { onGoTabPress } from './goTabPress';
import { TabBar } from './TabBar';
import { TABS } from './tabs';

/** Tabs whose screens don't draw their own head. */
const WITH_HEADER = new Set(['events', 'profile']);

/** The browser keeps the other tabs' screens in the page: nobody may meet them there. */
const OUT_OF_SIGHT = Platform.OS === 'web' ? ({ visibility: 'hidden' } as ViewStyle) : undefined;

/** A browser's history keeps each visit to a tab, a phone only the order of the tabs. */
const BACK_BEHAVIOR = Platform.OS === 'web' ? 'fullHistory' : 'history';

/** Also while another screen covers the tabs: it is the open tab that comes back into sight. */
function isOpenTab(
  { key }: { key: string },
  { index, routes }: { index: number; routes: readonly { key: string }[] },
): boolean {
  return routes[index]?.key === key;
}

/** The five tabs and the profile, which has no tab of its own. */
export function TabLayout() {
  const { landscape } = useMapLayout();
  useWayBackToPage();
  return (
    <Tabs
      initialRouteName="events"
      backBehavior={BACK_BEHAVIOR}
      screenListeners={{ tabPress: endTabVisit }}
      tabBar={(props) => <TabBar {...props} landscape={landscape} />}
      screenOptions={({ route, navigation }) => ({
        headerShown: WITH_HEADER.has(route.name),
        header: ({ options }) => (
          <AppHeader
            title={options.title ?? route.name}
            showBack={route.name === 'profile'}
            showProfile={route.name === 'events'}
          />
        ),
        tabBarPosition: landscape ? 'left' : 'bottom',
        sceneStyle: [
          { backgroundColor: COLORS.background },
          isOpenTab(route, navigation.getState()) ? undefined : OUT_OF_SIGHT,
        ],
      })}
    >
      {TABS.map(({ name, title }) => (
        <Tabs.Screen
          key={name}
          name={name}
          options={{ title }}
          listeners={name === 'go' ? { tabPress: onGoTabPress } : undefined}
        />
      ))}
      <Tabs.Screen name="profile" options={{ title: 'Профиль', href: null }} />
    </Tabs>
  );
}
