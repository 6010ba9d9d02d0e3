/*
 * Lets a rider gather friends and club members into one selection and invites them all to an event
 * with a single request. Friends, the members of one club or the selection itself feed the same
 * filtered list, and tapping a row adds or removes that person. The selection outlives changes of
 * tab, club and search. Changing it makes a new command id, whereas sending it again unchanged
 * after a failure reuses the old one. While a request runs, the selection and the sheet stay
 * locked, and its result is dropped once the guard made for `owner` no longer holds.
 */
import { useRef, useState } from 'react';
import {
  ActivityIndicator,
  FlatList,
  Keyboard,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
  type TextInput,
} from 'react-native';

import { ClubButton } from '@/components/clubs/ClubButton';
import { Action } from '@/components/ui/Action';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { SearchField } from '@/components/ui/SearchField';
import { Segments } from '@/components/ui/Segments';
import { Sheet } from '@/components/ui/Sheet';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { useQuery } from '@/lib/backend/useQuery';
import { getClub, inviteClubPeople } from '@/lib/clubs/clubApi';
import { clubError } from '@/lib/clubs/clubErrors';
import { MOST_CLUB_PEOPLE, type ClubPerson } from '@/lib/clubs/clubPeople';
import { tellLeftOut } from '@/lib/clubs/tellLeftOut';
import { COLORS } from '@/lib/config/palette';
import { loadInviteCandidates } from '@/lib/events/inviteCandidates';
import { randomUuid } from '@/lib/platform/crypto';
import { findsName } from '@/lib/social/nameSearch';

import { InviteRow } from './InviteRow';

interface EventInviteSheetProps {
  eventId: string;
  authorId: string;
  owner: string;
  onClose: () => void;
  onSent: () => void;
}

/**
 * The keys double as the `Tab` type. The code below tests for 'clubs' and treats anything else as
 * friends, so a third key would need its own source, placeholder and empty text.
 */
const TABS = { friends: 'Друзья', clubs: 'Мои клубы' } as const;
type Tab = keyof typeof TABS;

/**
 * Reshapes club members into the people the selection holds. The club id is added to each one, so
 * a person picked here still carries it after another club is opened.
 */
async function getClubPeople(clubId: string, signal: AbortSignal): Promise<ClubPerson[]> {
  const { members } = await getClub(clubId, { signal });
  return members.map(({ profile_id: id, name, avatar_url }) => ({
    id,
    name,
    avatar_url,
    club_id: clubId,
  }));
}

/** Invites up to a hundred friends and members of the rider's clubs at once. */
export function EventInviteSheet({
  eventId,
  authorId,
  owner,
  onClose,
  onSent,
}: EventInviteSheetProps) {
  const { height } = useWindowDimensions();
  const input = useRef<TextInput>(null);
  const [tab, setTab] = useState<Tab>('friends');
  // Empty until a club is picked. Changing tabs leaves it alone, so returning to the clubs shows
  // the same club again.
  const [clubId, setClubId] = useState('');
  const [search, setSearch] = useState('');
  const [isChosenOnly, setChosenOnly] = useState(false);
  // Holds whole people, not just ids: somebody picked in one club must still be listed and named
  // when another club, or the friends, are on screen.
  const [chosen, setChosen] = useState<ClubPerson[]>([]);
  /** The same people sent again are the same command: nobody is invited twice. */
  const [command, setCommand] = useState(randomUuid);
  const [failure, setFailure] = useState('');
  const { busy, run } = useOneAtATime();
  // The arrow matters: `whileAccount` returns a function, and React would call that function as an
  // initializer if it were passed to `useState` directly. The guard is made once, for the owner at
  // mount.
  const [isOurs] = useState(() => whileAccount(owner));

  const candidates = useQuery(eventId, (signal) => loadInviteCandidates(eventId, signal), {
    once: true,
  });
  const club = useQuery(clubId || null, (signal) => getClubPeople(clubId, signal), { once: true });
  const { friends = [], clubs = [], blocked, taken } = candidates.data ?? {};

  const isClubShown = tab === 'clubs' && !isChosenOnly;
  // The chosen-only view wins over the tab. A club that has not loaded gives an empty list, which
  // lets the list's empty element show the spinner or the error instead.
  const source = isChosenOnly ? chosen : isClubShown ? (club.data ?? []) : friends;
  // The rider, the author and blocked people are left out of every source, and the search narrows
  // the chosen-only view too. Button counts therefore use `chosen.length`, not the number of rows
  // visible.
  const people = source.filter(
    ({ id, name }) =>
      id !== owner && id !== authorId && !blocked?.has(id) && findsName(search, name),
  );
  const chosenIds = new Set(chosen.map(({ id }) => id));
  // Those the bulk button would add: rows that pass the search, have no invitation status yet and
  // are not chosen. Comparing ids keeps out a friend who was already picked through a club.
  const free = people.filter(({ id }) => !taken?.has(id) && !chosenIds.has(id));
  const isFull = chosen.length >= MOST_CLUB_PEOPLE;
  // Adding all is refused as a whole instead of being cut short. With a limit of 100, 95 chosen
  // and 10 free make 105, so the button is disabled although single rows can still be tapped.
  const isTooMany = chosen.length + free.length > MOST_CLUB_PEOPLE;

  // Every change of the selection must pass through here, because the command id stands for
  // exactly this list. It does not check the limit itself; the row and the bulk button do that
  // before calling it.
  const choose = (next: ClubPerson[]) => {
    // The list and its command id must not change while they are being sent.
    if (busy) return;
    setChosen(next);
    setCommand(randomUuid());
    setFailure('');
  };
  // Switches the view and clears the search with it, so that a name typed for one list does not
  // hide people in the next.
  const show = (change: () => void) => {
    change();
    setSearch('');
  };
  const close = () => {
    if (busy) return;
    Keyboard.dismiss();
    onClose();
  };
  const send = () =>
    run(async () => {
      // The guard is asked before the request and again after it, since the account may change
      // while the answer is awaited.
      if (!isOurs()) return;
      setFailure('');
      Keyboard.dismiss();
      let leftOut: string[];
      try {
        // On failure the sheet stays open with the selection and command id intact, so pressing
        // the button again repeats the same command.
        leftOut = await inviteClubPeople(command, eventId, chosen);
      } catch (error) {
        if (isOurs()) setFailure(clubError(error));
        return;
      }
      if (!isOurs()) return;
      // The sheet closes before the parent is told and before the left-out people are reported.
      // `chosen` here is still the list that was sent, so the ids in `leftOut` can be matched with
      // it.
      onClose();
      onSent();
      tellLeftOut(chosen, leftOut);
    });

  // The order decides which reason is given: a search without matches comes first, even in an
  // empty selection, and the lack of clubs comes before the request to pick one.
  const emptyText = () => {
    if (search.trim()) return 'Никого не найдено. Попробуйте другое имя.';
    if (isChosenOnly) return 'Вы пока никого не выбрали.';
    if (tab === 'friends') return 'Здесь появятся ваши подтверждённые друзья.';
    if (clubs.length === 0) return 'Вы пока не состоите в клубах.';
    return clubId ? 'Нет доступных участников.' : 'Выберите клуб выше.';
  };
  // Covers the state of the club query only. Loading and errors of the candidates replace the
  // whole list further down, so they never reach this element.
  const empty =
    isClubShown && club.isLoading ? (
      <ActivityIndicator color={COLORS.accent} style={sheet.spinner} />
    ) : isClubShown && club.error ? (
      <View style={sheet.problem}>
        <ErrorText text={clubError(club.error)} />
        <ClubButton onPress={() => void club.reload()}>Повторить загрузку клуба</ClubButton>
      </View>
    ) : (
      <Text style={sheet.empty}>{emptyText()}</Text>
    );

  return (
    <Sheet
      title="Позвать на выезд"
      closeLabel="Закрыть выбор приглашённых"
      onClose={close}
      scroll={false}
      avoidKeyboard
      footer={
        <View style={sheet.footer}>
          <ErrorText text={failure} />
          <Text style={TYPE.caption}>
            {isFull
              ? 'Выбрано 100 — максимум за один раз.'
              : 'До 100 человек. Участие каждый подтвердит сам.'}
          </Text>
          <ClubButton
            primary
            disabled={busy || !candidates.data || chosen.length === 0}
            onPress={() => void send()}
          >
            {busy ? 'Отправляем…' : `Пригласить · ${chosen.length}`}
          </ClubButton>
        </View>
      }
    >
      <View style={sheet.tools}>
        <Segments
          label="Кого позвать"
          options={TABS}
          value={isChosenOnly ? null : tab}
          disabled={busy}
          onChange={(next) =>
            show(() => {
              // Picking a tab also leaves the chosen-only view, in which no segment is marked;
              // without this the list would keep showing the selection.
              setTab(next);
              setChosenOnly(false);
            })
          }
        />
        {isClubShown && clubs.length > 0 ? (
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            contentContainerStyle={sheet.clubs}
          >
            {clubs.map(({ id, name, member_count: count }) => (
              <Choice
                key={id}
                label={`${name} · ${count} участников`}
                selected={id === clubId}
                disabled={busy}
                onPress={() => show(() => setClubId(id))}
              />
            ))}
          </ScrollView>
        ) : null}
        <SearchField
          ref={input}
          label="Поиск приглашённых"
          placeholder={
            isChosenOnly
              ? 'Поиск среди выбранных'
              : tab === 'clubs'
                ? 'Имя участника клуба'
                : 'Имя друга'
          }
          text={search}
          editable={!busy}
          returnKeyType="done"
          onChange={setSearch}
        />
        <View style={sheet.actions}>
          <Action
            title={isChosenOnly ? 'К списку' : `Выбрано · ${chosen.length}`}
            disabled={busy}
            onPress={() => show(() => setChosenOnly(!isChosenOnly))}
          />
          {!isChosenOnly && free.length > 0 ? (
            <Action
              title={`${search.trim() ? 'Выбрать найденных' : 'Выбрать всех'} · ${free.length}`}
              disabled={
                busy || candidates.isLoading || (isClubShown && club.isLoading) || isTooMany
              }
              onPress={() => choose([...chosen, ...free])}
            />
          ) : null}
        </View>
      </View>
      {/* As high as the screen allows, so that nothing jumps while one looks for somebody. */}
      <View style={[sheet.body, { height }]}>
        {candidates.isLoading ? (
          <ActivityIndicator color={COLORS.accent} style={sheet.spinner} />
        ) : candidates.error ? (
          <View style={sheet.problem}>
            <ErrorText text={clubError(candidates.error)} />
            <ClubButton onPress={() => void candidates.reload()}>Повторить загрузку</ClubButton>
          </View>
        ) : (
          <FlatList
            data={people}
            keyExtractor={({ id }) => id}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={sheet.list}
            ListEmptyComponent={empty}
            renderItem={({ item }) => {
              const isChosen = chosenIds.has(item.id);
              // Anyone with a status can no longer be toggled. At the limit, unchosen rows are
              // disabled but chosen ones stay active, so that a place can be freed.
              const status = taken?.get(item.id);
              return (
                <InviteRow
                  person={item}
                  status={status}
                  chosen={isChosen}
                  disabled={busy || !!status || (!isChosen && isFull)}
                  onPress={() =>
                    choose(isChosen ? chosen.filter(({ id }) => id !== item.id) : [...chosen, item])
                  }
                />
              );
            }}
          />
        )}
      </View>
    </Sheet>
  );
}

const sheet = StyleSheet.create({
  tools: { gap: SPACE.m, paddingHorizontal: SPACE.l },
  clubs: { gap: SPACE.s },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: SPACE.l,
  },
  body: { flexShrink: 1 },
  list: { paddingHorizontal: SPACE.l, paddingBottom: SPACE.l },
  spinner: { padding: SPACE.xl },
  problem: { gap: SPACE.m, padding: SPACE.l },
  empty: { ...TYPE.body, color: COLORS.textSecondary, padding: SPACE.l, textAlign: 'center' },
  footer: { flex: 1, gap: SPACE.s },
});
