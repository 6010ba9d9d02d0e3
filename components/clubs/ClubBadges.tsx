/*
 * Shows a rider's clubs as small badges that open the club, with a counter for those left out.
 * `ClubBadges` makes sure there is an account and a rider, and `Badges` loads and draws the list.
 * Pressing the counter unfolds the rest on the rider's own page and leads to that page from
 * anywhere else.
 */
import { usePathname, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useOpenRider } from '@/components/social/useOpenRider';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { loadBatchedBadges } from '@/lib/clubs/clubBadges';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { COLORS } from '@/lib/config/palette';

import { ClubAvatar } from './ClubAvatar';

const SHOWN = 2;

/** Clubs of a rider, beside the name. The others are on the rider's page, where they unfold. */
export function ClubBadges({ profile }: { profile: string }) {
  const account = useSocialAuthIdentity();
  // Returns before `Badges` is mounted, so its hooks run only with a signed-in account and a
  // rider.
  if (!account || !profile) return null;
  // The key mounts a new `Badges` when either id changes, so an unfolded list or another rider's
  // clubs don't carry over.
  return <Badges key={`${account}:${profile}`} owner={account} rider={profile} />;
}

function Badges({ owner, rider }: { owner: string; rider: string }) {
  const router = useRouter();
  const openRider = useOpenRider();
  // Compares the path exactly, so the list unfolds in place on that one page only.
  const isRidersPage = usePathname() === `/rider/${rider}`;
  const [isUnfolded, setIsUnfolded] = useState(false);
  // Stays the same function until the rider changes, so a render alone doesn't hand the resource
  // hook a new loader.
  const load = useCallback(() => loadBatchedBadges(rider), [rider]);
  const { data, error, refresh } = useClubResource(owner, load, true);
  // Tested before the data: a failed load offers a retry in place of the badges.
  if (error) {
    return (
      <Tap onPress={() => void refresh()} style={sheet.retry}>
        <Text style={TYPE.caption}>Клубы не загрузились · повторить</Text>
      </Tap>
    );
  }
  // Covers both data that hasn't arrived and a rider without clubs; neither takes up any space
  // beside the name.
  if (!data?.length) return null;
  const shown = isUnfolded ? data : data.slice(0, SHOWN);
  // Of five clubs two are shown and this is 3, drawn as "+3". Once unfolded it is 0 and the
  // counter disappears.
  const rest = data.length - shown.length;
  return (
    <View style={sheet.badges}>
      {shown.map((club) => (
        <Tap
          key={club.id}
          accessibilityLabel={`Открыть клуб ${club.name}`}
          hitSlop={SPACE.s}
          onPress={() => router.push({ pathname: '/club/[id]', params: { id: club.id } })}
          style={sheet.badge}
        >
          <ClubAvatar small path={club.avatar_path} name={club.name} />
          <Text numberOfLines={1} style={sheet.name}>
            {club.name}
          </Text>
        </Tap>
      ))}
      {rest > 0 ? (
        <Tap
          accessibilityLabel={`Ещё ${rest} клубов райдера`}
          hitSlop={SPACE.s}
          onPress={() => (isRidersPage ? setIsUnfolded(true) : openRider(rider))}
          style={sheet.rest}
        >
          <Text style={sheet.restText}>{`+${rest}`}</Text>
        </Tap>
      ) : null}
    </View>
  );
}

/**
 * Badges are lower than the usual touch target, so `hitSlop` widens their press area. `flexShrink`
 * lets a long club name be cut within the 180-point limit.
 */
const sheet = StyleSheet.create({
  retry: { minHeight: TARGET.least, justifyContent: 'center' },
  badges: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.s },
  badge: {
    maxWidth: 180,
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingLeft: SPACE.xs,
    paddingRight: SPACE.m,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surfaceLight,
  },
  name: { ...TYPE.caption, color: COLORS.text, flexShrink: 1 },
  rest: { minWidth: 32, minHeight: 32, alignItems: 'center', justifyContent: 'center' },
  restText: { ...TYPE.strong, color: COLORS.accent },
});
