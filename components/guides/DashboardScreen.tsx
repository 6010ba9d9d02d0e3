/*
 * Serves one route for two audiences, picked by the section parameter: a rider's trips or a
 * guide's cabinet. The screen turns the parameters into props and remounts the inner component
 * when they change. That component loads the dashboard, tidies up the local program draft on the
 * way, and passes the same answer to whichever side is shown.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';

import { AppHeader } from '@/components/header/AppHeader';
import { dashboard } from '@/lib/guides/api';
import { forgetPublishedDraft } from '@/lib/guides/programDrafts';
import { useRemote } from '@/lib/guides/useRemote';

import { GuideCabinet } from './cabinet/GuideCabinet';
import type { CabinetView } from './cabinet/parts';
import { RiderTrips } from './cabinet/RiderTrips';
import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';

type DashboardParams = { section?: string; view?: string };

/**
 * The parameter comes from a link and may be any text. Anything but these three names becomes
 * undefined, leaving the first view to the cabinet.
 */
const isView = (view?: string): view is CabinetView =>
  view === 'routes' || view === 'trips' || view === 'requests';

/** A rider's trips with guides, or all that a guide has to look after. */
export function DashboardScreen() {
  const { section, view } = useLocalSearchParams<DashboardParams>();
  const isRider = section === 'rider';
  // The key combines both parameters because firstView is read only on mount. Going from routes to
  // requests on this same route would otherwise keep the old view.
  return (
    <GuideGate title={isRider ? 'Мои поездки с гидом' : 'Кабинет гида'}>
      {(account) => (
        <Dashboard
          key={`${section} ${view}`}
          account={account}
          isRider={isRider}
          firstView={isView(view) ? view : undefined}
        />
      )}
    </GuideGate>
  );
}

interface DashboardProps {
  account: string;
  isRider: boolean;
  firstView?: CabinetView;
}

function Dashboard({ account, isRider, firstView }: DashboardProps) {
  const router = useRouter();
  // The cabinet itself goes whenever it is read anew.
  const [view, setView] = useState(firstView);
  const { data, error, loading, refresh } = useRemote(async () => {
    const answer = await dashboard();
    // Runs before the answer is returned, so the cabinet does not appear until the cleanup has
    // ended. A failed cleanup is swallowed, as it must not turn a good answer into an error page.
    // Without a profile the list of programs is empty.
    await forgetPublishedDraft(account, answer.profile?.programs ?? []).catch(() => {});
    return answer;
  });
  return (
    <>
      {isRider ? null : (
        <Stack.Screen
          options={{
            // Set here and not within the cabinet, so the way to the profile form is there while
            // data is loading and after an error too. Riders keep the header the route already
            // has.
            header: () => (
              <AppHeader
                title="Кабинет гида"
                showBack
                rightAction={{
                  label: 'Анкета гида',
                  hint: 'Редактировать сведения о себе и посмотреть статус проверки',
                  icon: 'edit',
                  onPress: () => router.push('/guides/manage/profile'),
                }}
              />
            ),
          }}
        />
      )}
      <GuidePage refresh={() => void refresh()} loading={loading && !!data}>
        <Feedback loading={loading && !data} error={error} retry={() => void refresh()} />
        {data && isRider ? <RiderTrips account={account} data={data} /> : null}
        {data && !isRider ? (
          <GuideCabinet account={account} data={data} chosen={view} onChoose={setView} />
        ) : null}
      </GuidePage>
    </>
  );
}
