import { Stack, type NativeStackNavigationOptions } from 'expo-router';
import { getFocusedRouteNameFromRoute } from 'expo-router/react-navigation';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { stackOrientation, useOrientationState } from '@/lib/orientation/orientation';
import { AppHeader } from '@/components/header/AppHeader';

/** Screens whose header leaves messages and notifications out. */
const WITHOUT_ACTIONS = new Set(['recording/group', 'notifications']);

/**
 * Screens that name themselves. They have their header from the start, or they would move down as
 * soon as they are there.
 */
const NAMES_ITSELF =
  /^(clubs|club\/.+|guides\/.+|history|messages\/(index|moderation|rules|verify-phone)|settings\/(activity-privacy|delete-account|index))$/;

/** Screens that differ from "no header, one for each visit". */
const SCREENS: readonly {
  name: string;
  options?: NativeStackNavigationOptions;
  /** Only one in the stack: another id reuses the screen. */
  singular?: boolean;
}[] = [
  // The first is where the stack begins when it is built anew after a change of the account.
  { name: '(tabs)' },
  {
    name: 'ride-search',
    options: {
      presentation: 'transparentModal',
      animation: 'fade',
      contentStyle: { backgroundColor: 'transparent' },
    },
  },
  { name: 'rider/[id]', options: { headerShown: true, title: 'Райдер' } },
  // It holds the ride's map and keeps the screen awake.
  { name: 'recording/active', singular: true },
  { name: 'event/[id]', singular: true },
  { name: 'race/[id]', singular: true, options: { headerShown: true, title: 'Гонка' } },
  {
    name: 'profile/edit',
    // The garage opens it too: a second editor would write over what the first one saved.
    singular: true,
    options: { headerShown: true, title: 'Редактировать профиль' },
  },
  { name: 'motorcycle/add', options: { headerShown: true, title: 'Добавить мотоцикл' } },
  { name: 'garage-bike/[motorcycleId]', options: { headerShown: true, title: 'Мотоцикл' } },
  { name: 'garage', options: { headerShown: true, title: 'Гараж' } },
  { name: 'settings/connections', options: { headerShown: true, title: 'Друзья и блокировки' } },
  { name: 'notifications', options: { headerShown: true, title: 'Уведомления' } },
  { name: 'settings/social', options: { headerShown: true, title: 'Настройки' } },
  { name: 'settings/offline-maps', options: { presentation: 'modal' } },
];

export function RootStack() {
  const identity = useSocialAuthIdentity();
  const mode = useOrientationState((state) => state.mode);
  return (
    <Stack
      screenOptions={({ route }) => ({
        headerShown: NAMES_ITSELF.test(route.name),
        contentStyle: { backgroundColor: COLORS.background },
        orientation: stackOrientation(route.name, getFocusedRouteNameFromRoute(route), mode),
        header: ({ options }) => (
          <AppHeader
            title={options.title ?? ''}
            showBack
            showActions={!!identity && !WITHOUT_ACTIONS.has(route.name)}
          />
        ),
      })}
    >
      {SCREENS.map(({ name, options, singular }) => (
        <Stack.Screen
          key={name}
          name={name}
          options={options}
          dangerouslySingular={singular ? () => name : undefined}
        />
      ))}
    </Stack>
  );
}
