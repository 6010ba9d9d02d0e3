/*
 * Lets a rider send other days for an existing request. The days are kept through `useWritten`,
 * checked on sending, and go out as the `request_dates` command; the parent's `command` decides
 * when the fields and button are locked.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { requestedDatesError } from '@/lib/guides/dates';
import type { GuideRequest } from '@/lib/guides/records';
import { serverTime } from '@/lib/time/serverTime';
import { useWritten } from '@/lib/writing/useEditor';

import { RequestedDates } from '../fields/RequestedDates';
import { TextCard } from '../kit/TextCard';
import type { CommandControl } from '../kit/useCommand';

/** The rider offers other days; what the guide has offered ends with that. */
export function NewDates({ request, command }: { request: GuideRequest; command: CommandControl }) {
  const { requested_dates: wanted = [] } = request.data;
  // The revision is part of the key, so a request that has changed starts from its own days and
  // not from those typed for an earlier one. Without any days there is one empty row to fill in.
  const [dates, setDates] = useWritten(`dates ${request.revision}`, () =>
    wanted.length > 0 ? wanted : [''],
  );
  const [error, setError] = useState<string>();
  const send = () => {
    const found = requestedDatesError(dates, new Date(serverTime()));
    // Set before the check, so that a passing try also clears the error of the last one.
    setError(found);
    if (found) return;
    void command.run('request_dates', request.id, { requested_dates: dates }, request.revision);
  };
  return (
    <TextCard title="Новые подходящие даты">
      <RequestedDates dates={dates} onChange={setDates} error={error} disabled={command.disabled} />
      <Text style={TYPE.caption}>
        Гид получит новые даты. Прежнее предложение больше нельзя будет принять.
      </Text>
      <Button title="Отправить новые даты" disabled={command.disabled} onPress={send} />
    </TextCard>
  );
}
