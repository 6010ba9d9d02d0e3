import Tabs from 'expo-router/js-tabs';

import { COLORS } from '@/lib/config/palette';
import { useMapLayout } from '@/lib/map/mapLayout';
import { AppHeader } from './AppHeader';
import { onGoTabPress } from './goTabPress';
import { TabBar } from './TabBar';
import { TABS } from './tabs';

/** Tabs whose screens don't draw their own head. */
const WITH_HEADER = new Set(['events', 'profile']);

/** The five tabs and the profile, which has no tab of its own. */
export function TabLayout() {
  const { landscape } = useMapLayout();
  return (
    <Tabs
      initialRouteName="events"
      backBehavior="history"
      tabBar={(props) => <TabBar {...props} landscape={landscape} />}
      screenOptions={({ route }) => ({
        headerShown: WITH_HEADER.has(route.name),
        header: ({ options }) => (
          <AppHeader
            title={options.title ?? route.name}
            showBack={route.name === 'profile'}
            showProfile={route.name === 'events'}
          />
        ),
        tabBarPosition: landscape ? 'left' : 'bottom',
        sceneStyle: { backgroundColor: COLORS.background },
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
