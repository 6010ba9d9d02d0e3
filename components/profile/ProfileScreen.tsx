/*
 * Shows the signed-in rider's page once the stored profile belongs to the current identity, and a
 * short text until then. Page starts the refresh through useProfileRefresh and hands its result to
 * the activity overview, while rides and achievements read the profile store themselves and check
 * there whose data it holds. Pulling down runs the same refresh that the hook starts by itself.
 * The remaining rows only lead to other screens.
 */
import { useRouter } from 'expo-router';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';

import { AchievementOverview } from '@/components/achievements/AchievementOverview';
import { ExplorationEntry } from '@/components/exploration/ExplorationEntry';
import { GarageOverview } from '@/components/garage/GarageOverview';
import { Button } from '@/components/ui/Button';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { PAGE, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useProfileStore } from '@/lib/profile/profileStore';
import { useAuthStore, type Profile } from '@/lib/signIn/authStore';

import { ActivityOverview } from './ActivityOverview';
import { ProfileHead } from './ProfileHead';
import { RecentRides } from './RecentRides';
import { useProfileRefresh } from './useProfileRefresh';

/** From here on two buttons need a row each. */
const LARGE_LETTERS = 1.25;

/** The signed-in rider's own page. */
export function ProfileScreen() {
  // Undefined means that the account is still being restored, which picks the waiting text. With
  // another value that doesn't equal the profile's id, the rider is asked to sign in.
  const identity = useSocialAuthIdentity();
  // Can belong to a different account than the identity, hence the comparison of ids before Page
  // is shown. The identity is also Page's key: a change of account mounts it anew, and it must,
  // because useProfileRefresh creates its refresher once and would keep the old owner id.
  const profile = useAuthStore((state) => state.profile);
  return (
    <View style={sheet.screen}>
      {profile && profile.id === identity ? (
        <Page key={identity} profile={profile} />
      ) : (
        <Text style={sheet.notReady}>
          {identity === undefined
            ? 'Восстанавливаем профиль…'
            : 'Войдите в аккаунт, чтобы открыть профиль'}
        </Text>
      )}
    </View>
  );
}

/**
 * Expects a profile already matched with the identity, as its id decides whose activity and rides
 * are read.
 */
function Page({ profile }: { profile: Profile }) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  // The rider's text size setting. At 1.25 the two buttons still share a row; at 1.3 they stand
  // one above the other.
  const { fontScale } = useWindowDimensions();
  // One loading flag serves both the pull-down spinner and the activity overview, so the spinner
  // also turns during refreshes that the rider didn't start.
  const { activity, loading, error, refresh } = useProfileRefresh(profile.id);
  return (
    <ScrollView
      contentContainerStyle={[sheet.content, pageEnd]}
      refreshControl={<PullToRefresh refreshing={loading} onRefresh={() => void refresh()} />}
    >
      <ProfileHead profile={profile} />
      <View style={[sheet.actions, fontScale > LARGE_LETTERS && sheet.stacked]}>
        <Button
          title="Редактировать"
          kind="secondary"
          style={[sheet.action, sheet.whole]}
          onPress={() => router.push('/profile/edit')}
        />
        <Button
          title="Публичный профиль"
          kind="secondary"
          style={sheet.action}
          onPress={() => router.push({ pathname: '/rider/[id]', params: { id: profile.id } })}
        />
      </View>
      <ActivityOverview data={activity} loading={loading} error={error} />
      <GarageOverview />
      <RecentRides ownerId={profile.id} />
      <Achievements profile={profile} />
      <View style={sheet.entry}>
        <Text accessibilityRole="header" style={TYPE.caption}>
          Push-уведомления
        </Text>
        <ListPanel>
          <ListRow
            icon="bell"
            title="Что получать"
            accessibilityLabel="Что получать в push-уведомлениях"
            onPress={() => router.push('/settings/social')}
          />
        </ListPanel>
      </View>
      <ExplorationEntry />
      <ListPanel>
        <ListRow
          icon="heart"
          title="Избранные объявления"
          link="Открыть →"
          onPress={() => router.push('/classifieds/favorites')}
        />
        <ListRow
          icon="compass"
          title="Мои поездки с гидом"
          link="Открыть →"
          onPress={() => router.push({ pathname: '/guides/manage', params: { section: 'rider' } })}
        />
      </ListPanel>
    </ScrollView>
  );
}

/**
 * Joins the XP of the profile with the achievements from the store. Reading the store here and not
 * in Page means that a change in these fields doesn't render the whole page again.
 */
function Achievements({ profile }: { profile: Profile }) {
  // The store holds the achievements of one owner at a time. If that is somebody else, the
  // snapshot is passed as null, so that another rider's achievements never appear under this
  // profile; the XP is still shown, as it comes from the profile itself.
  const isOwn = useProfileStore((state) => state.achievementOwner === profile.id);
  const snapshot = useProfileStore((state) => state.achievementSnapshot);
  const loading = useProfileStore((state) => state.achievementsLoading);
  const error = useProfileStore((state) => state.achievementsError);
  const offline = useProfileStore((state) => state.achievementsOffline);
  return (
    <AchievementOverview
      xp={profile.xp}
      snapshot={isOwn ? snapshot : null}
      loading={loading}
      error={error}
      offline={offline}
    />
  );
}

/**
 * Later entries of a style array win: stacked turns the row of actions into a column, and whole
 * takes back the flexShrink of action. Both must stay behind the style they change.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  notReady: {
    ...TYPE.body,
    padding: SCREEN_EDGE,
    color: COLORS.textSecondary,
    textAlign: 'center',
  },
  content: {
    ...PAGE,
    gap: SPACE.xl,
    paddingTop: SPACE.l,
  },
  actions: { flexDirection: 'row', gap: SPACE.s },
  stacked: { flexDirection: 'column' },
  entry: { gap: SPACE.s },
  action: { flexGrow: 1, flexShrink: 1, paddingHorizontal: SPACE.s },
  // One long word: the other title can wrap.
  whole: { flexShrink: 0 },
});
