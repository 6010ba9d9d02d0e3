/*
 * Shows which event a finished ride belongs to and lets its owner open, change or remove the link.
 * The outer component checks the owner; the inner one reads the stored link and holds the state of
 * the sheet. Choices are written to the phone first and then synced, so a link can be waiting,
 * failed or in conflict with another device, and each of these has its own row.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { resolveEventConflict } from '@/lib/db/eventLinks';
import { syncEventLinks } from '@/lib/db/eventLinkSync';
import { eventTarget } from '@/lib/db/eventTarget';
import type { LocalSession } from '@/lib/db/localSession';

import { EventLinkSheet, FIRST_LOOKUP } from './EventLinkSheet';
import { useEventLink } from './useEventLink';

/** The event or race that a finished ride of the rider's own belongs to. */
export function SessionEventField({ session }: { session: LocalSession }) {
  const identity = useSocialAuthIdentity();
  const { ownerId, finishedAt } = session;
  // The ride must be finished and belong to the signed-in account. Past this line both values are
  // known to be set, which is why they go on as plain strings.
  if (!identity || identity !== ownerId || !finishedAt) return null;
  // The key ties the inner state to the ride: another ride closes the sheet and clears the search,
  // while new details of the same ride leave both as they are.
  return <EventField key={session.id} session={session} owner={identity} finishedAt={finishedAt} />;
}

interface EventFieldProps {
  session: LocalSession;
  owner: string;
  finishedAt: string;
}

function EventField({ session, owner, finishedAt }: EventFieldProps) {
  const [isOpen, setOpen] = useState(false);
  // Held here rather than in the sheet, which is unmounted on closing. The typed search is
  // therefore still there when the sheet opens again.
  const [lookup, setLookup] = useState(FIRST_LOOKUP);
  // Three cases matter: no link yet, a link not initialized, and an initialized one. In the last
  // case a null target counts too, so a link the rider removed does not come back from the
  // recording context.
  const link = useEventLink(owner, session.id);
  // Until the link is known, a ride belongs to what it was recorded for.
  const target = link?.initialized ? link.target : eventTarget(session.recordingContext);
  // A failed sync is swallowed here because the choice is already stored on the phone. The row for
  // a waiting or failed link can be tapped to try again.
  const sync = () => void syncEventLinks(owner).catch(() => {});
  // True keeps this phone's choice, false takes the other device's. The sync starts after the
  // decision has been stored, and not at all if storing it fails.
  const resolve = (keepMine: boolean) =>
    void resolveEventConflict(owner, session.id, keepMine)
      .then(sync)
      .catch(() => {});
  // A known target wins over the unavailable mark; the invitation to link appears when there is
  // neither. An unavailable event can still be removed, as `canRemove` below allows for it without
  // a target.
  const title = target?.title ?? (link?.unavailable ? 'Событие недоступно' : 'Привязать к событию');
  return (
    <Card style={sheet.card}>
      <Text style={TYPE.caption}>Событие</Text>
      <Tap onPress={() => setOpen(true)} style={sheet.row}>
        <Icon name="calendar" size={20} color={COLORS.textSecondary} />
        <Text style={sheet.title}>{`${title} ›`}</Text>
      </Tap>
      {target ? (
        <Action
          title="Открыть событие →"
          onPress={() =>
            router.push(target.kind === 'race' ? `/race/${target.id}` : `/event/${target.id}`)
          }
        />
      ) : null}
      {link?.dirty || link?.error ? (
        <Tap onPress={sync} style={sheet.row}>
          <Text style={sheet.warning}>
            {link.error ?? 'Сохранено на телефоне · ожидает синхронизации'}
          </Text>
        </Tap>
      ) : null}
      {link?.conflict ? (
        <View>
          <Text style={TYPE.body}>
            {`На другом устройстве: ${link.conflict.target?.title ?? 'Без привязки'}`}
          </Text>
          <Action title="Сохранить мой выбор" onPress={() => resolve(true)} />
          <Action title="Принять изменение с другого устройства" onPress={() => resolve(false)} />
        </View>
      ) : null}
      <OverlayPresence>
        {isOpen ? (
          <EventLinkSheet
            session={session}
            owner={owner}
            finishedAt={finishedAt}
            lookup={lookup}
            onLookup={setLookup}
            canRemove={!!target || !!link?.unavailable}
            onClose={() => setOpen(false)}
            onSaved={sync}
          />
        ) : null}
      </OverlayPresence>
    </Card>
  );
}

const sheet = StyleSheet.create({
  card: { gap: 0 },
  row: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  title: { ...TYPE.title, flex: 1 },
  warning: { ...TYPE.body, flex: 1, color: COLORS.warning },
});
