/*
 * Shows one route and offers actions that depend on who is looking. The route is fetched by the id
 * in the address, and its guide_id is compared with the signed-in account. The owner gets a way
 * into the editor, while others can ask for a date or report the route. Both see the link to the
 * guide's page.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';

import { ReportSheet, type ReportTarget } from '@/components/safety/ReportSheet';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { programDetail } from '@/lib/guides/api';
import type { GuideProgram } from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';

import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { Photos } from './kit/Photos';
import { Terms } from './programs/Terms';

/** A route of a guide, from which riders ask for their dates. */
export function ProgramScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <GuideGate title="Маршрут">
      {(account) => <Program key={id} account={account} id={id} />}
    </GuideGate>
  );
}

function Program({ account, id }: { account: string; id: string }) {
  const router = useRouter();
  const { data: program, error, loading, refresh } = useRemote(() => programDetail(id), [id]);
  // Loading is shown in two places. The first load goes to Feedback, as there is nothing else to
  // show, while a reload goes to the page and leaves the route visible.
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!program}>
      <Feedback loading={loading && !program} error={error} retry={() => void refresh()} />
      {program ? (
        <>
          <Photos paths={program.data.photos} />
          <Terms data={program.data} />
          {program.guide_id === account ? (
            <Button
              title="Изменить маршрут"
              icon="edit"
              onPress={() => router.push(`/guides/manage/program/${id}`)}
            />
          ) : (
            <RiderActions account={account} program={program} />
          )}
          <Button
            title="Гид и ближайшие туры"
            kind="secondary"
            onPress={() => router.push(`/guides/${program.guide_id}`)}
          />
        </>
      ) : null}
    </GuidePage>
  );
}

function RiderActions({ account, program }: { account: string; program: GuideProgram }) {
  const router = useRouter();
  // Holds what is being reported. Null means no report is open, and closing the sheet returns to
  // it.
  const [reported, setReported] = useState<ReportTarget | null>(null);
  const { id, guide_id: guide, published, suspended } = program;
  // An unpublished or suspended route cannot be asked for, yet it can still be reported. The id
  // new, together with guide and program, makes the request screen open an empty request for this
  // route.
  return (
    <>
      <Button
        title="Выбрать дату"
        icon="calendar"
        disabled={!published || suspended}
        onPress={() =>
          router.push({
            pathname: '/guides/request/[id]',
            params: { id: 'new', guide, program: id },
          })
        }
      />
      <Action
        title="Пожаловаться на маршрут"
        onPress={() => setReported({ type: 'guide_program', id, label: 'Маршрут гида' })}
      />
      <ReportSheet owner={account} target={reported} onClose={() => setReported(null)} />
    </>
  );
}
