/*
 * Puts the messages and notifications buttons into the header and keeps repeated presses from
 * piling up screens. The counts come from shared stores, so the badges follow them on whichever
 * screen the header stands.
 */
import { useNavigationContainerRef, useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';

import { useMessengerUnread } from '@/lib/messaging/unreadState';
import { useSocialUnread } from '@/lib/notifications/socialUnread';
import { useSupportState } from '@/lib/support/supportState';

import { HeaderButton } from './HeaderButton';

interface RouteTree {
  routes: readonly { name: string; state?: object }[];
}

/**
 * Searches the route tree in depth, since a screen may sit inside a nested navigator. A route
 * without a `state` passes undefined down, which reads as an empty list and ends the search.
 */
function holdsRoute(tree: object | undefined, name: string): boolean {
  const { routes = [] } = (tree ?? {}) as Partial<RouteTree>;
  return routes.some((route) => route.name === name || holdsRoute(route.state, name));
}

/**
 * 99 stays "99", 100 becomes "99+".
 */
const short = (count: number) => (count > 99 ? '99+' : String(count));

/** Messages and notifications, each with what is unread. */
export function AppHeaderActions() {
  const router = useRouter();
  const navigation = useNavigationContainerRef();
  // One badge covers chats and support together: 3 unread chats messages and 2 from support show
  // 5. A support summary that hasn't loaded counts as 0.
  const messages =
    useMessengerUnread((state) => state.count) +
    useSupportState((state) => state.summary?.unreadCount ?? 0);
  const notifications = useSocialUnread((state) => state.count);

  const openMessages = () => {
    // The list of chats has this header itself: it must not open over and over.
    const open = navigation.getCurrentRoute() as { name: string } | undefined;
    // Asks for the route at the time of the press. Before navigation is ready there is none, and
    // the push goes ahead.
    if (open?.name !== 'messages/index') router.push('/messages');
  };
  const openNotifications = () => {
    // One screen of notifications is enough: those above it close.
    if (holdsRoute(navigation.getRootState(), 'notifications')) router.dismissTo('/notifications');
    else router.push('/notifications');
  };

  return (
    <View style={sheet.actions}>
      <HeaderButton
        label="Сообщения"
        icon="messages"
        count={messages}
        value={
          messages > 0
            ? `Непрочитанных сообщений: ${short(messages)}`
            : 'Нет непрочитанных сообщений'
        }
        onPress={openMessages}
      />
      <HeaderButton
        label="Уведомления"
        icon="bell"
        count={notifications}
        value={
          notifications > 0
            ? `Непрочитанных уведомлений: ${notifications}`
            : 'Нет непрочитанных уведомлений'
        }
        onPress={openNotifications}
      />
    </View>
  );
}

const sheet = StyleSheet.create({ actions: { flexDirection: 'row' } });
