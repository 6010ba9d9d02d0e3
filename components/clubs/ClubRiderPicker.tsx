/*
 * Builds a selection of riders to invite, from friends or from the members of one's own clubs. The
 * selection belongs to the caller: it comes in as value, and each change goes out as a whole new
 * array. The place one picks from is kept here too, unless the caller supplies it. Additions from
 * a club pass through a merge that may refuse them, and the refusal becomes the error text under
 * the list. Switching between tabs or clubs leaves the selection as it is, so it can combine
 * people from several places.
 */
import { useCallback, useRef, useState } from 'react';
import { StyleSheet, Text, View, type TextInput } from 'react-native';

import { RiderPicker } from '@/components/social/RiderPicker';
import { ErrorText } from '@/components/ui/ErrorText';
import { RiderRow } from '@/components/ui/RiderRow';
import { SearchField } from '@/components/ui/SearchField';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { getClub, listOwnClubs, type ClubDirectoryRow } from '@/lib/clubs/clubApi';
import { clubError } from '@/lib/clubs/clubErrors';
import { mergeClubPeople, MOST_CLUB_PEOPLE, type ClubPerson } from '@/lib/clubs/clubPeople';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { COLORS } from '@/lib/config/palette';
import { findsName } from '@/lib/social/nameSearch';

import { ClubAvatar } from './ClubAvatar';
import { ClubButton } from './ClubButton';
import { ClubStatus } from './ClubStatus';

/** Where one picks from: all friends, or one of the own clubs. */
export interface ClubPickerContext {
  /**
   * Decides which of the two lists is mounted.
   */
  tab: 'friends' | 'clubs';
  /** Empty while none is chosen. */
  clubId: string;
}

interface ClubRiderPickerProps {
  /**
   * The current selection. No copy is kept here, so a caller that ignores onChange sees no change.
   */
  value: readonly ClubPerson[];
  /**
   * Receives the complete next selection, not just the riders added or removed.
   */
  onChange: (value: ClubPerson[]) => void;
  disabled?: boolean;
  /** Begins with the members of this club. */
  initialClub?: string;
  /** For a caller that keeps it while the picker is closed. */
  context?: ClubPickerContext;
  /**
   * Called on each choice of tab or club. A caller that passes context must feed the new value
   * back through it, or the picker stays where it was.
   */
  onContextChange?: (context: ClubPickerContext) => void;
  /**
   * Applies to the club tab alone, where leaving it out means true.
   */
  allowSelectAll?: boolean;
  /** Riders who can't be picked, since they are there already. */
  excludedIds?: readonly string[];
}

/**
 * How many members are offered at first, and how many more each press of the button adds: 20, then
 * 40, then 60.
 */
const STEP = 20;

/** Picks up to 100 riders to invite, friends or members of the rider's own clubs. */
export function ClubRiderPicker(props: ClubRiderPickerProps) {
  // Keyed by account, so that switching accounts mounts a new picker and drops the tab, club and
  // search of the previous one. Without an account nothing is drawn.
  const account = useSocialAuthIdentity();
  return account ? <Picker key={account} account={account} {...props} /> : null;
}

function Picker({
  account,
  initialClub = '',
  context,
  onContextChange,
  ...picking
}: ClubRiderPickerProps & { account: string }) {
  // The initial club counts only when the picker mounts; changing that prop later doesn't move an
  // open picker to another club.
  const [own, setOwn] = useState<ClubPickerContext>({
    tab: initialClub ? 'clubs' : 'friends',
    clubId: initialClub,
  });
  // The caller's context wins as a whole over the one kept here; the two are not mixed field by
  // field.
  const { tab, clubId } = context ?? own;
  const [error, setError] = useState('');
  const { value, onChange, disabled = false, excludedIds } = picking;

  // Updates both places, so it works the same whether or not the caller keeps the context.
  const choose = (next: ClubPickerContext) => {
    setOwn(next);
    onContextChange?.(next);
  };
  // Merges first and reports second: if the merge throws, onChange is never reached and the
  // selection stays as it was.
  const add = (people: readonly ClubPerson[]) => {
    try {
      onChange(mergeClubPeople(value, people));
      // A successful addition clears the message left by an earlier refused one.
      setError('');
    } catch (failure) {
      setError(clubError(failure));
    }
  };
  // Carries the club id along, so going to friends and back returns to the same club.
  const tabButton = (title: string, target: ClubPickerContext['tab']) => (
    <View style={sheet.tab}>
      <ClubButton
        primary={tab === target}
        disabled={disabled}
        onPress={() => choose({ tab: target, clubId })}
      >
        {title}
      </ClubButton>
    </View>
  );

  // Just one of the two lists is mounted at a time. Leaving the club tab therefore discards its
  // search text and how far it was unfolded, while the selection and chosen club survive because
  // they are held higher up.
  return (
    <View style={sheet.picker}>
      <View style={sheet.tabs}>
        {tabButton('Друзья', 'friends')}
        {tabButton('Мои клубы', 'clubs')}
      </View>
      {tab === 'friends' ? (
        <RiderPicker
          value={value}
          onChange={onChange}
          disabled={disabled}
          excludedIds={excludedIds}
        />
      ) : (
        <ClubPeople
          {...picking}
          account={account}
          clubId={clubId}
          onAdd={add}
          onChoose={(id) => choose({ tab: 'clubs', clubId: id })}
        />
      )}
      <ErrorText text={error} />
      <Text style={TYPE.caption}>
        Каждый получит одно приглашение и сам подтвердит участие. До 100 человек.
      </Text>
    </View>
  );
}

interface ClubPeopleProps extends ClubRiderPickerProps {
  account: string;
  clubId: string;
  /**
   * Adds to the selection through the merge, in contrast to onChange, which replaces it.
   */
  onAdd: (people: readonly ClubPerson[]) => void;
  onChoose: (clubId: string) => void;
}

/**
 * Loads the club list first and then the chosen club, under one signal, so aborting covers both
 * requests. If either fails the whole load fails. With no club chosen the second request is
 * skipped and chosen is null.
 */
async function loadClubs(clubId: string, signal: AbortSignal) {
  const clubs = await listOwnClubs({ signal });
  return { clubs, chosen: clubId ? await getClub(clubId, { signal }) : null };
}

function ClubPeople({
  account,
  clubId,
  value,
  disabled = false,
  allowSelectAll = true,
  excludedIds = [],
  onChange,
  onAdd,
  onChoose,
}: ClubPeopleProps) {
  // Depends on the club id, so choosing another club gives the hook a new loader, which fetches
  // the list of clubs again along with the members.
  const load = useCallback((signal: AbortSignal) => loadClubs(clubId, signal), [clubId]);
  const { data, error, loading, refresh } = useClubResource(account, load);
  const input = useRef<TextInput>(null);
  const [typed, setTyped] = useState('');
  const [shown, setShown] = useState(STEP);

  // Leaves out the rider's own account and those excluded by the caller, and notes on each person
  // the club they were found in. With no club chosen, or none loaded yet, this is an empty array.
  const candidates: ClubPerson[] = (data?.chosen?.members ?? [])
    .filter(({ profile_id: id }) => id !== account && !excludedIds.includes(id))
    .map(({ profile_id: id, name, avatar_url }) => ({ id, name, avatar_url, club_id: clubId }));
  // A set, so filtering a long member list doesn't search the whole selection for each member.
  const picked = new Set(value.map(({ id }) => id));
  // What is offered singly: candidates not yet picked whose name matches the search. Selecting all
  // works on the candidates instead, so neither the search nor earlier picks narrow it. With 30
  // candidates and 5 of them picked, its button says 30 while at most 25 rows are on offer.
  const offered = candidates.filter(({ id, name }) => !picked.has(id) && findsName(typed, name));

  // Once the selection is full the rows for adding are disabled, but those for removing stay
  // active so that room can be made. The selected rows come from value and include people from
  // other clubs or from friends. For someone in the current club the freshly loaded name and
  // picture are used; for the others, those stored when they were picked.
  return (
    <>
      <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
      {data?.clubs.length === 0 ? (
        <Text style={TYPE.caption}>Вы пока не состоите в клубах.</Text>
      ) : null}
      {data?.clubs.map((club) => (
        <OwnClub
          key={club.id}
          club={club}
          chosen={club.id === clubId}
          disabled={disabled}
          onPress={() => onChoose(club.id)}
        />
      ))}
      {clubId ? (
        <>
          <SearchField
            ref={input}
            label="Поиск участников клуба"
            placeholder="Имя участника"
            text={typed}
            onChange={(text) => {
              // A new search begins again with the first 20 matches, even if the list had been
              // unfolded to 60.
              setTyped(text);
              setShown(STEP);
            }}
          />
          {allowSelectAll ? (
            <ClubButton
              disabled={disabled || candidates.length === 0}
              onPress={() => onAdd(candidates)}
            >
              {`Выбрать всех · ${candidates.length}`}
            </ClubButton>
          ) : null}
          {offered.slice(0, shown).map((person) => (
            <RiderRow
              key={person.id}
              rider={person}
              detail="Участник клуба"
              selected={false}
              disabled={disabled || value.length >= MOST_CLUB_PEOPLE}
              label={`Пригласить ${person.name}`}
              onPress={() => onAdd([person])}
            />
          ))}
          {candidates.length > shown ? (
            <ClubButton onPress={() => setShown(shown + STEP)}>Ещё участники</ClubButton>
          ) : null}
        </>
      ) : null}
      <Text style={TYPE.title}>{`Выбрано · ${value.length}`}</Text>
      {value.map((person) => (
        <RiderRow
          key={person.id}
          rider={candidates.find(({ id }) => id === person.id) ?? person}
          detail="Выбран для приглашения"
          selected
          disabled={disabled}
          label={`Убрать ${person.name}`}
          onPress={() => onChange(value.filter(({ id }) => id !== person.id))}
        />
      ))}
    </>
  );
}

interface OwnClubProps {
  club: ClubDirectoryRow;
  chosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * The choice is told in words and to assistive technology as well as by the border, so it doesn't
 * depend on seeing the colour.
 */
function OwnClub({ club, chosen, disabled, onPress }: OwnClubProps) {
  return (
    <Tap
      accessibilityState={{ selected: chosen }}
      aria-pressed={chosen}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.club, chosen && sheet.chosen]}
    >
      <ClubAvatar small path={club.avatar_path} name={club.name} />
      <View style={sheet.texts}>
        <Text style={TYPE.strong}>{club.name}</Text>
        <Text style={TYPE.caption}>
          {`${club.member_count} участников${chosen ? ' · Выбран' : ''}`}
        </Text>
      </View>
    </Tap>
  );
}

/**
 * The border has the same width whether or not a club is chosen. Choosing one changes the colour
 * alone, and the row doesn't shift.
 */
const sheet = StyleSheet.create({
  picker: { gap: SPACE.m },
  tabs: { flexDirection: 'row', gap: SPACE.m },
  tab: { flex: 1 },
  club: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  chosen: { borderColor: COLORS.accent },
  texts: { flex: 1 },
});
