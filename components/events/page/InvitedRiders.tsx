/*
 * Loads whom an event's author has invited or removed and lists those who aren't among the
 * participants. The hook merges the two lists into rows with a status each, then fetches the names
 * for them. The component gets the result of that query as a prop, leaves out people already
 * present and splits the rest by whether they may still come. The query therefore belongs to the
 * caller, and the component only asks it to reload after an error.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useQuery } from '@/lib/backend/useQuery';
import {
  listEventInvitations,
  listEventProfiles,
  listRemovedRiders,
  type EventInvitationRow,
  type EventMemberRow,
} from '@/lib/events/eventCompany';

import { EventPersonRow } from './EventPersonRow';
import { RowMenu } from './ParticipantRow';

const POLL_MS = 30_000;
/**
 * The keys are also the type of a row's status, so a status can't exist without its wording.
 */
const STATUS = {
  pending: 'Ждём ответа',
  accepted: 'Приглашение принято',
  declined: 'Не поедет',
  revoked: 'Приглашение отозвано',
  removed: 'Убран из участников',
} as const;

interface InvitedRow {
  profile_id: string;
  /** "removed": the author has sent the rider away, who comes back by a new invitation only. */
  status: keyof typeof STATUS;
}

/**
 * A removal replaces a revoked invitation but no other. Say A is pending, B is revoked, and A, B
 * and C were all removed: A keeps the pending row, B's revoked row is dropped, and B and C are
 * added as removed.
 */
function withRemoved(
  rows: readonly EventInvitationRow[],
  removed: readonly string[],
): InvitedRow[] {
  // Pending, accepted and declined rows stay even for a removed rider, so someone invited again
  // shows the invitation and not the earlier removal.
  const answered = rows.filter(
    ({ profile_id: id, status }) => status !== 'revoked' || !removed.includes(id),
  );
  const known = new Set(answered.map((row) => row.profile_id));
  const others = removed.filter((id) => !known.has(id));
  return [...answered, ...others.map((id) => ({ profile_id: id, status: 'removed' as const }))];
}

/** Whom the author has invited or sent away, with their names. Others have no event id here. */
export function useInvitedRiders(eventId: string | null) {
  // The loader asserts that the id isn't null, so it relies on useQuery not running it for a null
  // key.
  return useQuery(
    eventId,
    async (signal, isReload) => {
      // Both lists are read side by side, and if either fails the whole load fails: half of the
      // data would give wrong statuses.
      const [invitations, removed] = await Promise.all([
        listEventInvitations(eventId!, signal),
        listRemovedRiders(eventId!, signal),
      ]);
      const rows = withRemoved(invitations, removed);
      // The names have to wait for the merge, because removed riders without an invitation get
      // their rows only there.
      const ids = rows.map((row) => row.profile_id);
      const names = await listEventProfiles(eventId!, ids, isReload).promise;
      return { rows, names };
    },
    { everyMs: POLL_MS, anew: 'return' },
  );
}

interface InvitedRidersProps {
  invitations: ReturnType<typeof useInvitedRiders>;
  /** Whoever goes already isn't listed again. */
  people: readonly EventMemberRow[];
  busy: boolean;
  onOpen: (id: string) => void;
  /** Given while invitations can be taken back. */
  onRevoke?: (id: string, name: string) => void;
  /** Given while removed riders can be invited again. */
  onInvite?: (id: string, name: string) => void;
}

/**
 * An accepted invitation counts as waiting too: riders who are already in the company have been
 * filtered out before this is asked.
 */
const isWaiting = ({ status }: InvitedRow) => status === 'pending' || status === 'accepted';

/** The invited who may still come, and those who won't. */
export function InvitedRiders(props: InvitedRidersProps) {
  const { invitations, people, busy, onOpen, onRevoke, onInvite } = props;
  // After an error any earlier data is set aside, so no old count or rows stand next to the error
  // message.
  const invited = invitations.error ? undefined : invitations.data;
  const present = new Set(people.map((person) => person.profile_id));
  const absent = (invited?.rows ?? []).filter((row) => !present.has(row.profile_id));
  const waiting = absent.filter(isWaiting);
  const notComing = absent.filter((row) => !isWaiting(row));

  // A row gets one menu at most, since a removed rider is never waiting. Declined and revoked rows
  // have none.
  const row = (invitation: InvitedRow) => {
    const { profile_id: id, status } = invitation;
    // A rider whose profile is missing still gets a row, under a general name, which is also what
    // onRevoke and onInvite receive.
    const rider = invited?.names.get(id) ?? { name: 'Райдер' };
    return (
      <View key={id} style={sheet.row}>
        <View style={sheet.person}>
          <EventPersonRow rider={rider} detail={STATUS[status]} onPress={() => onOpen(id)} />
        </View>
        {onRevoke && isWaiting(invitation) ? (
          <RowMenu
            label={`Отозвать приглашение: ${rider.name}`}
            disabled={busy}
            onPress={() => onRevoke(id, rider.name)}
          />
        ) : null}
        {onInvite && status === 'removed' ? (
          <RowMenu
            label={`Пригласить снова: ${rider.name}`}
            disabled={busy}
            onPress={() => onInvite(id, rider.name)}
          />
        ) : null}
      </View>
    );
  };
  // The count and the note about nobody waiting need loaded data, so that loading or an error
  // isn't shown as zero invitations.
  return (
    <>
      <Text accessibilityRole="header" style={sheet.heading}>
        {`Приглашены${invited ? ` · ${waiting.length}` : ''}`}
      </Text>
      {waiting.map(row)}
      {invitations.isLoading ? <Text style={TYPE.caption}>Загружаем приглашения…</Text> : null}
      {invitations.error ? (
        <View>
          <ErrorText text="Не удалось загрузить приглашения." />
          <Action title="Обновить приглашения" onPress={() => void invitations.reload()} />
        </View>
      ) : null}
      {invited && waiting.length === 0 ? (
        <Text style={TYPE.caption}>Нет приглашённых, ожидающих участия.</Text>
      ) : null}
      {notComing.length > 0 ? (
        <>
          <Text accessibilityRole="header" style={sheet.heading}>
            {`Не участвуют · ${notComing.length}`}
          </Text>
          {notComing.map(row)}
        </>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  heading: { ...TYPE.title, marginTop: SPACE.m },
  person: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
});
