/*
 * Opens either an existing trip request or the form for a new one, depending on whether the id in
 * the address is new. An existing request is loaded here and handed to RequestContent, while a new
 * one takes its guide and optional route from the address.
 */
import { useLocalSearchParams } from 'expo-router';

import { requestDetail } from '@/lib/guides/api';
import { useRemote } from '@/lib/guides/useRemote';

import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { NewRequest } from './requests/NewRequest';
import { RequestContent } from './requests/RequestContent';

type RequestParams = { id: string; guide?: string; program?: string };

/** A trip of one's own: asked for here, and agreed on by rider and guide. */
export function RequestScreen() {
  const { id, guide = '', program } = useLocalSearchParams<RequestParams>();
  if (id !== 'new') {
    return (
      <GuideGate title="Моя поездка">
        {(account) => <Request key={id} account={account} id={id} />}
      </GuideGate>
    );
  }
  // The key joins guide and route, so coming from another route starts a new form instead of
  // reusing the old one.
  return (
    <GuideGate title="Запрос на поездку">
      {(account) => (
        <NewRequest
          key={`${guide} ${program}`}
          account={account}
          guideId={guide}
          programId={program}
        />
      )}
    </GuideGate>
  );
}

function Request({ account, id }: { account: string; id: string }) {
  const { data: request, error, loading, refresh } = useRemote(() => requestDetail(id), [id]);
  // Keying the content by revision remounts it whenever a reload brings a changed request, so its
  // local state does not outlive the version it was made for.
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!request}>
      <Feedback loading={loading && !request} error={error} retry={() => void refresh()} />
      {request ? (
        <RequestContent
          key={request.revision}
          account={account}
          request={request}
          refresh={refresh}
        />
      ) : null}
    </GuidePage>
  );
}
