/*
 * Shows a moderator the queue of complaints and carries out a decision on each. The account gate
 * supplies the id that keys the inner screen, so another account starts with fresh state, and the
 * access check then picks the queue or a refusal. In the queue, a query by status feeds the list,
 * notes are kept by report id, and a confirmed decision is followed by a reload.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { KeyboardForm } from '@/components/ui/keyboard';
import { Segments } from '@/components/ui/Segments';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { whileAccount } from '@/lib/account/accountGuard';
import { useQuery } from '@/lib/backend/useQuery';
import {
  listModeration,
  moderateReport,
  type ModerationAction,
  type ModerationReport,
} from '@/lib/safety/chatSafety';
import { useChatSafety, type ChatSafety } from '@/lib/safety/useChatSafety';

import { ReportCard } from './ReportCard';

/**
 * Only one page is asked for. A list of exactly this length brings up the caption about the first
 * 30, which has the number written out and must change along with this one.
 */
const PAGE_SIZE = 30;
/**
 * Measured after trimming: a note of two letters with spaces around them is still too short. The
 * message in `decide` spells out the same 3.
 */
const LEAST_NOTE = 3;
const QUEUES = { open: 'Открытые', resolved: 'Решённые' } as const;

export function ModerationScreen() {
  return (
    <AccountGate title="Модерация">
      {(accountId) => <Moderation key={accountId} owner={accountId} />}
    </AccountGate>
  );
}

function Moderation({ owner }: { owner: string }) {
  const pageEnd = usePageEnd();
  const safety = useChatSafety(owner);
  return (
    <KeyboardForm style={styles.screen} contentContainerStyle={[styles.content, pageEnd]}>
      {safety.state?.is_moderator ? <Queue owner={owner} /> : <Refusal safety={safety} />}
    </KeyboardForm>
  );
}

function Refusal({ safety }: { safety: ChatSafety }) {
  return (
    <>
      <Text style={TYPE.body}>
        {safety.loading ? 'Проверяем доступ…' : 'Очередь доступна только назначенному модератору.'}
      </Text>
      <ErrorText text={safety.error} />
      <Button
        title="Проверить доступ снова"
        kind="secondary"
        disabled={safety.loading}
        onPress={() => void safety.refresh()}
      />
    </>
  );
}

function Queue({ owner }: { owner: string }) {
  const [status, setStatus] = useState<keyof typeof QUEUES>('open');
  const queue = useQuery(status, () => listModeration(status, PAGE_SIZE));
  // The last list that arrived. It stays on screen while the other queue loads, and is null only
  // until the first answer, which is when the skeleton shows. The update during render stops once
  // both names hold the same array.
  const [known, setKnown] = useState<ModerationReport[] | null>(null);
  const [notes, setNotes] = useState<Readonly<Record<string, string>>>({});
  const [failure, setFailure] = useState('');
  const { busy: acting, run } = useOneAtATime();
  // The other queue takes the place of this one when it is there.
  if (queue.data && queue.data !== known) setKnown(queue.data);

  const loading = queue.isLoading || queue.isRefreshing;
  // After a failed load no cards are left to decide on. The empty array doesn't claim an empty
  // queue, because that message also requires that there is no error.
  const reports = queue.error ? [] : known;
  const error =
    failure || (queue.error ? 'Очередь недоступна. Проверьте сеть и права модератора.' : '');

  const decide = (id: string, action: ModerationAction) =>
    run(async () => {
      // Asked again after the request: a reply that comes once another account is in front must
      // not change this screen.
      const isCurrent = whileAccount(owner);
      const note = (notes[id] ?? '').trim();
      if (!isCurrent()) return;
      if (note.length < LEAST_NOTE) {
        setFailure('Добавьте основание решения: не менее 3 символов.');
        return;
      }
      setFailure('');
      try {
        await moderateReport(id, action, note);
      } catch {
        // A failed request doesn't prove that the decision wasn't stored, as the reply may have
        // been lost on the way. Hence the advice to refresh first; the note is kept for another
        // try.
        if (isCurrent()) setFailure('Решение не подтверждено. Обновите очередь перед повтором.');
        return;
      }
      if (!isCurrent()) return;
      // Takes out the note of this report alone, so drafts on other complaints survive the reload.
      setNotes(({ [id]: _, ...others }) => others);
      await queue.reload();
    });

  return (
    <>
      <Text style={TYPE.caption}>
        Материалы жалоб содержат личные сведения. Просматривайте только необходимые для решения
        материалы.
      </Text>
      <Segments
        label="Очередь жалоб"
        options={QUEUES}
        value={status}
        disabled={loading || acting}
        onChange={(next) => {
          // The failure belonged to a decision in the queue being left, and would otherwise hide a
          // load error of the next one.
          setFailure('');
          setStatus(next);
        }}
      />
      <Button
        title={loading ? 'Обновляем…' : 'Обновить очередь'}
        kind="secondary"
        icon="refresh"
        disabled={loading || acting}
        onPress={() => {
          setFailure('');
          void queue.reload();
        }}
      />
      <ErrorText urgent text={error} />
      {reports === null ? <SkeletonCards /> : null}
      {reports?.length === 0 && !loading && !error ? (
        <EmptyState icon="shield" title="В этой очереди нет жалоб." />
      ) : null}
      {reports?.map((report) => (
        <ReportCard
          key={report.id}
          report={report}
          note={notes[report.id] ?? ''}
          onNote={(note) => setNotes((others) => ({ ...others, [report.id]: note }))}
          acting={acting}
          decidable={(notes[report.id] ?? '').trim().length >= LEAST_NOTE}
          onDecide={(action) => void decide(report.id, action)}
        />
      ))}
      {reports?.length === PAGE_SIZE ? (
        <Text style={TYPE.caption}>
          Показаны первые 30 обращений. После решения обновите очередь.
        </Text>
      ) : null}
    </>
  );
}
