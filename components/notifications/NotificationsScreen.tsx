import { useFocusEffect, useNavigation } from 'expo-router';
import { useCallback } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { EmptyState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, PAGE, SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import { selectUrgentGarageOverview } from '@/lib/garage/overview';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { hasEarlierPage } from '@/lib/platform/backButton';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useNow } from '@/lib/time/useNow';

import { inboxHistoryReset } from './inboxHistoryReset';
import { MaintenanceReminders } from './MaintenanceReminders';
import { NotificationRow } from './NotificationRow';
import { useInbox } from './useInbox';
import { useOpenings } from './useOpenings';

/** What waits for the rider: motorcycles to look after, and what others have done. */
export function NotificationsScreen() {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  const navigation = useNavigation();
  useFocusEffect(
    useCallback(() => {
      const state = navigation.getState();
      // A browser that has loaded the page anew knows itself what lies below.
      const isAlone = state?.routes.length === 1 && hasEarlierPage();
      const reset = isAlone ? null : inboxHistoryReset(state);
      if (reset) navigation.dispatch(reset);
    }, [navigation]),
  );
  return (
    <View style={sheet.screen}>
      {identity && identity === profileId ? (
        <Inbox key={identity} accountId={identity} />
      ) : (
        <Text style={sheet.notReady}>
          {identity === undefined
            ? 'Восстанавливаем авторизацию…'
            : 'Войдите в аккаунт, чтобы открыть уведомления.'}
        </Text>
      )}
    </View>
  );
}

/** The motorcycles of the account that can't wait, and whether that is known. */
function useUrgentMaintenance(accountId: string) {
  const isOwn = useGarageStore((garage) => garage.ownerId === accountId);
  const isLoading = useGarageStore((garage) => garage.loading);
  const hasFailed = useGarageStore((garage) => !!(garage.error || garage.syncError));
  const events = useGarageStore((garage) => garage.events);
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const today = useNow('day');
  const rows = isOwn ? selectUrgentGarageOverview(accountId, motorcycles, events, today) : [];
  return { rows, isOwn, isLoading, hasFailed };
}

function Inbox({ accountId }: { accountId: string }) {
  const pageEnd = usePageEnd();
  const inbox = useInbox(accountId);
  const { entries, loading, error, load } = inbox;
  const garage = useUrgentMaintenance(accountId);
  const openings = useOpenings(accountId, inbox);
  const { opening } = openings;

  const isGarageOwn = garage.isOwn;
  const refresh = useCallback(() => {
    void load();
    if (isGarageOwn) void useGarageStore.getState().refresh();
  }, [isGarageOwn, load]);

  const { hasFailed, reset, stop } = inbox;
  const { reset: resetOpenings, release } = openings;
  useFocusEffect(
    useCallback(() => {
      resetOpenings();
      return release;
    }, [release, resetOpenings]),
  );
  useFocusEffect(
    useCallback(() => {
      reset();
      refresh();
      const stops = [
        subscribeAppActivity((activity) => {
          if (activity === 'active') refresh();
        }),
        subscribeNetworkReturn(refresh, () => hasFailed.current),
        stop,
      ];
      return () => {
        for (const end of stops) end();
      };
    }, [refresh, hasFailed, reset, stop]),
  );

  const isKnown = garage.isOwn && !garage.isLoading;
  const isEmpty = entries.length === 0 && garage.rows.length === 0;
  const isQuiet = inbox.isLoaded && isEmpty && isKnown && !loading && !error && !garage.hasFailed;
  return (
    <FlatList
      data={entries}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <NotificationRow item={item} disabled={opening} onPress={() => void openings.open(item)} />
      )}
      contentContainerStyle={[sheet.content, pageEnd]}
      refreshControl={
        <PullToRefresh refreshing={loading || garage.isLoading} onRefresh={refresh} />
      }
      ListHeaderComponent={
        <View style={sheet.head}>
          <View style={sheet.toolbar}>
            <Text accessibilityRole="header" style={sheet.title}>
              Последние
            </Text>
            {opening ? (
              <ActivityIndicator accessibilityLabel="Открываем уведомление" color={COLORS.accent} />
            ) : null}
            <SettingsButton
              disabled={opening}
              onPress={() => openings.openRoute('/settings/social')}
            />
          </View>
          <ErrorText text={error} />
          <MaintenanceReminders
            ready={isKnown}
            rows={garage.rows}
            disabled={opening}
            onOpen={openings.openRoute}
          />
          {loading && entries.length === 0 ? (
            <ActivityIndicator color={COLORS.accent} style={sheet.spinner} />
          ) : null}
          {isQuiet ? (
            <EmptyState
              icon="bell"
              title="Пока тихо"
              text="Здесь появятся приглашения, заявки в друзья и новости ваших выездов."
            />
          ) : null}
        </View>
      }
    />
  );
}

function SettingsButton({ disabled, onPress }: { disabled: boolean; onPress: () => void }) {
  return (
    <Tap
      accessibilityLabel="Настройки уведомлений"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.settings, pressed && { opacity: OPACITY.pressed }]}
    >
      <Icon name="settings" size={20} color={COLORS.textSecondary} />
      <Text style={sheet.settingsText}>Настройки</Text>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  notReady: {
    ...TYPE.body,
    padding: SCREEN_EDGE,
    color: COLORS.textSecondary,
    textAlign: 'center',
  },
  content: { ...PAGE, gap: SPACE.s, paddingTop: SPACE.s },
  head: { gap: SPACE.s },
  // Below each other where large letters need the room.
  toolbar: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACE.m },
  title: { ...TYPE.section, flexGrow: 1 },
  settings: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
  },
  settingsText: { ...TYPE.strong, color: COLORS.textSecondary },
  spinner: { marginTop: SPACE.xl },
});
