/*
 * Shows a short horizontal strip of clubs, with a link to the whole directory. The strip loads its
 * own data for the given owner and shows one of three things: a line to retry after an error, a
 * hint when there are no clubs, or the scrolling clubs. Each club opens its own page and marks an
 * invitation or request that is still open.
 */
import { useRouter } from 'expo-router';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Section } from '@/components/ui/Section';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { largestClubs, type ClubDirectoryRow } from '@/lib/clubs/clubApi';
import { compactMemberCount } from '@/lib/clubs/clubLabels';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { COLORS } from '@/lib/config/palette';

import { ClubAvatar } from './ClubAvatar';

/**
 * Used twice in the strip's style, once as added height and once as a negative margin, so the two
 * cancel out. If the line were 18 high, the strip would be at least 102 high, yet what follows
 * would be placed as if it were 84.
 */
const PENDING_LINE = TYPE.caption.lineHeight;

/**
 * Defined outside the component, so it is the same function on each render without useCallback.
 */
const loadClubs = (signal: AbortSignal) => largestClubs({ signal });

/** The largest clubs, and the way to all of them. */
export function ClubStrip({ owner }: { owner: string }) {
  const router = useRouter();
  // Until the first answer data has no length to compare, so the case falls through to the empty
  // ScrollView, which already holds the strip's height. An error is checked first and replaces the
  // strip, even if clubs were loaded before.
  const { data, error, refresh } = useClubResource(owner, loadClubs, true);
  return (
    <Section
      title="Клубы"
      link={{
        title: 'Все клубы ›',
        accessibilityLabel: 'Показать все клубы',
        onPress: () => router.push('/clubs'),
      }}
    >
      {error ? (
        <Tap onPress={() => void refresh()} style={sheet.retry}>
          <Text style={TYPE.caption}>Не удалось загрузить клубы · повторить</Text>
        </Tap>
      ) : data?.length === 0 ? (
        <Text style={TYPE.caption}>
          Клубов пока нет. Откройте «Показать все», чтобы создать первый.
        </Text>
      ) : (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          style={sheet.strip}
          contentContainerStyle={sheet.clubs}
        >
          {data?.map((club) => (
            <StripClub key={club.id} club={club} />
          ))}
        </ScrollView>
      )}
    </Section>
  );
}

/**
 * The spoken label gives the full member count and mentions an invitation, since the badge shows a
 * shortened number and the dot says nothing by itself. Both kinds of pending state get the dot;
 * the line under the name tells them apart.
 */
function StripClub({ club }: { club: ClubDirectoryRow }) {
  const router = useRouter();
  const isPending = club.request_status === 'pending';
  // The kind counts only while the request is pending, so an invitation already settled leaves no
  // mark.
  const isInvited = isPending && club.request_kind === 'invite';
  return (
    <Tap
      accessibilityLabel={`${club.name}, участников: ${club.member_count}${isInvited ? ', приглашение в клуб' : ''}`}
      onPress={() => router.push({ pathname: '/club/[id]', params: { id: club.id } })}
      style={sheet.club}
    >
      <View>
        <ClubAvatar path={club.avatar_path} name={club.name} size={58} />
        {isPending ? <View style={sheet.dot} /> : null}
        <View style={sheet.count}>
          <Icon name="riders" size={11} color={COLORS.text} />
          <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={sheet.countText}>
            {compactMemberCount(club.member_count)}
          </Text>
        </View>
      </View>
      <View style={sheet.texts}>
        <Text numberOfLines={1} style={sheet.name}>
          {club.name}
        </Text>
        {isPending ? (
          <Text numberOfLines={1} style={sheet.pending}>
            {isInvited ? 'Приглашение' : 'Заявка'}
          </Text>
        ) : null}
      </View>
    </Tap>
  );
}

/**
 * The badge hangs 6 below the picture and is taken out of the layout, as is the dot, so neither
 * changes the size of a club. Their borders have the page's background colour, which makes them
 * look cut out of the picture. Large system fonts enlarge the badge's number by 1.3 at most, to
 * keep it within its small pill.
 */
const sheet = StyleSheet.create({
  retry: { minHeight: TARGET.least, justifyContent: 'center' },
  // As high as its clubs before they are there: nothing below jumps. The line that only a few clubs
  // have stands in the gap under the strip.
  strip: { minHeight: 84 + PENDING_LINE, marginBottom: -PENDING_LINE },
  clubs: { gap: SPACE.s },
  club: { width: 84, alignItems: 'center', gap: SPACE.s },
  dot: {
    position: 'absolute',
    top: 0,
    right: 0,
    width: 14,
    height: 14,
    borderRadius: 7,
    borderWidth: 2,
    borderColor: COLORS.background,
    backgroundColor: COLORS.accent,
  },
  count: {
    position: 'absolute',
    bottom: -6,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 6,
    borderRadius: RADIUS.pill,
    borderWidth: 2,
    borderColor: COLORS.background,
    backgroundColor: COLORS.surfaceLight,
  },
  countText: { fontSize: 11, lineHeight: 15, fontWeight: '600', color: COLORS.text },
  texts: { maxWidth: '100%', alignItems: 'center' },
  name: { ...TYPE.caption, color: COLORS.text, maxWidth: '100%' },
  pending: { ...TYPE.caption, color: COLORS.accent },
});
