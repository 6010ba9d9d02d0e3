/*
 * Lets the rider choose friends from their accepted connections, while the caller holds the
 * choice. The outer component reads the signed-in identity and keys the inner one by it, so
 * another account starts with an empty search and its own friends. The inner one loads the friends
 * once, shows the picked ones on top and splits the rest into a searchable list that grows in
 * steps. A tap changes nothing here: it hands the caller a new array through onChange, and the row
 * moves when that array comes back as value.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View, type TextInput } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { RiderRow } from '@/components/ui/RiderRow';
import { SearchField } from '@/components/ui/SearchField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { listConnections } from '@/lib/social/connections';
import { findsName } from '@/lib/social/nameSearch';

export interface PickedRider {
  id: string;
  name: string;
  avatar_url?: string | null;
}

interface RiderPickerProps<Person extends PickedRider> {
  /** Who is picked; the caller keeps it, also those who are no friends. */
  value: readonly Person[];
  /**
   * Receives the whole new selection, not a difference. Friends added here come as plain
   * PickedRider, hence the wider element type.
   */
  onChange: (value: (Person | PickedRider)[]) => void;
  disabled?: boolean;
  /** Friends that can't be picked, since they are there already. */
  excludedIds?: readonly string[];
}

/** A rider who is blocked as well is listed as blocked only. */
async function getFriends(signal: AbortSignal): Promise<PickedRider[]> {
  const connections = await listConnections({ signal });
  // Requests that are still pending drop out here. The peer's id becomes the id by which value and
  // excludedIds are matched.
  return connections
    .filter(({ status }) => status === 'accepted')
    .map(({ peer, name, avatar_url }) => ({ id: peer, name, avatar_url }));
}

/**
 * Both the length of the first list and what each press of the button for more adds to it.
 */
const STEP = 5;
/**
 * With 99 picked one more can be added; at 100 the candidate rows are disabled, while picked rows
 * can still be removed.
 */
const MOST_PICKED = 100;

/** Picks friends to invite. */
export function RiderPicker<Person extends PickedRider>(props: RiderPickerProps<Person>) {
  // An identity that is still undefined is treated as none, since the inner picker takes a string
  // or null.
  const identity = useSocialAuthIdentity() ?? null;
  return <FriendPicker key={identity} accountId={identity} {...props} />;
}

function FriendPicker<Person extends PickedRider>({
  accountId,
  value,
  onChange,
  disabled = false,
  excludedIds = [],
}: RiderPickerProps<Person> & { accountId: string | null }) {
  const input = useRef<TextInput>(null);
  const [search, setSearch] = useState('');
  const [shown, setShown] = useState(STEP);
  const friends = useQuery(accountId, getFriends, { once: true });

  // Empty until the friends have loaded, so picked rows fall back to what the caller passed in
  // value.
  const known = friends.data ?? [];
  // Picked and excluded friends are left out of the candidates alike, which keeps an id from being
  // added twice from this list.
  const taken = new Set([...excludedIds, ...value.map(({ id }) => id)]);
  const candidates = known.filter(({ id, name }) => !taken.has(id) && findsName(search, name));
  // With 12 candidates and 5 shown the button says 7; a press shows 10 and leaves 2, the next
  // gives 12 - 15 = -3. Zero or less hides the button.
  const rest = candidates.length - shown;
  const isFull = value.length >= MOST_PICKED;
  return (
    <View style={sheet.picker}>
      <Text accessibilityRole="header" style={TYPE.title}>
        Приглашённые{value.length > 0 ? ` · выбрано ${value.length}` : ''}
      </Text>
      {value.map((person) => (
        <RiderRow
          key={person.id}
          rider={known.find(({ id }) => id === person.id) ?? person}
          detail="Выбран для приглашения"
          selected
          disabled={disabled}
          label={`Убрать ${person.name}`}
          onPress={() => onChange(value.filter(({ id }) => id !== person.id))}
        />
      ))}
      {friends.isLoading ? <ActivityIndicator color={COLORS.accent} style={sheet.spinner} /> : null}
      {friends.error && !friends.isLoading ? (
        <>
          <ErrorText text="Не удалось загрузить друзей." />
          <Button
            title="Повторить"
            icon="refresh"
            kind="secondary"
            disabled={disabled}
            onPress={() => void friends.reload()}
          />
        </>
      ) : null}
      {friends.isLoading || friends.error ? null : known.length === 0 ? (
        <Text style={sheet.hint}>
          Здесь появятся подтверждённые друзья. Добавить райдеров в друзья можно в их профилях.
        </Text>
      ) : (
        <>
          <SearchField
            ref={input}
            label="Поиск среди друзей"
            placeholder="Имя друга"
            text={search}
            editable={!disabled}
            returnKeyType="done"
            onChange={(text) => {
              setSearch(text);
              // Another search is another list, so it begins at the first step again and not at
              // the length the former one had reached.
              setShown(STEP);
            }}
          />
          {candidates.length === 0 ? (
            <Text style={sheet.hint}>
              {search.trim() ? 'Среди друзей никого не найдено.' : 'Все друзья выбраны.'}
            </Text>
          ) : null}
          {candidates.slice(0, shown).map((friend) => (
            <RiderRow
              key={friend.id}
              rider={friend}
              detail="Друг"
              selected={false}
              disabled={disabled || isFull}
              label={`Пригласить ${friend.name}`}
              onPress={() => onChange([...value, friend])}
            />
          ))}
          {rest > 0 ? (
            <Button
              title={`Ещё друзья · ${rest}`}
              kind="secondary"
              disabled={disabled}
              onPress={() => setShown(shown + STEP)}
            />
          ) : null}
        </>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  picker: { gap: SPACE.s },
  spinner: { padding: SPACE.l },
  hint: { ...TYPE.body, color: COLORS.textSecondary, paddingVertical: SPACE.s },
});
