import { useEffect, useState, type ReactNode } from 'react';

import { ChatSafetyNotice } from '@/components/safety/ChatSafetyNotice';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { captureAccount, whileAccount } from '@/lib/account/accountGuard';
import { hasCode } from '@/lib/backend/failureText';
import { guideError } from '@/lib/guides/api';
import {
  commandKey,
  type CommandResult,
  type GuideAction,
  type GuideCommand,
} from '@/lib/guides/commands';
import { carryOut, payloadOf, readPendingCommand } from '@/lib/guides/pendingCommand';
import { acceptProfileTerms, profileSubmissionError } from '@/lib/guides/profileRules';
import { canUseChat, useChatSafety } from '@/lib/safety/useChatSafety';
import { useWritten } from '@/lib/writing/useEditor';

import { Outcome } from './Outcome';
import { ProfileConsent } from './ProfileConsent';

interface CommandOptions {
  /** Sending the profile accepts the community terms on the way. */
  profileConsent?: boolean;
  /** Drops the draft of what has arrived, also when the screen was left meanwhile. */
  forget?: (command: GuideCommand) => Promise<void>;
  /** Shows what has changed since the page was read, when that is why a command was refused. */
  refresh?: () => Promise<void>;
}

export interface CommandControl {
  run: (action: GuideAction, id: string, input?: object, revision?: number | null) => Promise<void>;
  /** Goes above the buttons that act: why one can't, what runs, what failed, what waits. */
  controls: ReactNode;
  busy: boolean;
  /** What was written is on its way, or lies on the phone until somebody knows whether it has arrived. */
  isSent: boolean;
  /** For everything that would change what is being sent. */
  editDisabled: boolean;
  /** For everything that sends. */
  disabled: boolean;
  /** Shows what the screen itself has found wrong. */
  setError: (text: string) => void;
  /** The same for a failure that shows nowhere else: the page goes there. */
  fail: (reason: unknown) => void;
}

/**
 * All that a guide screen changes. While nobody knows whether a command has arrived, the screen
 * stays locked and offers to look: the same command goes out again, and acts once.
 */
export function useCommand(
  account: string,
  scope: string,
  onDone: (result: CommandResult, command: GuideCommand) => void | Promise<void>,
  { profileConsent = false, forget, refresh }: CommandOptions = {},
): CommandControl {
  const safety = useChatSafety(account);
  const place = `${account} ${scope}`;
  const [readyFor, setReadyFor] = useState('');
  // The answer may come when the page has been read anew.
  const [pending, setPending] = useWritten<GuideCommand | null>(`sent ${scope}`, () => null);
  const { busy, run: runAlone } = useOneAtATime();
  const [error, setError] = useState('');
  const [failures, setFailures] = useState(0);
  const ready = readyFor === place;

  useEffect(() => {
    let isHere = true;
    const isAccount = whileAccount(account);
    const isWanted = () => isHere && isAccount();
    readPendingCommand(account, scope).then(
      (stored) => {
        if (!isWanted()) return;
        setPending(stored);
        setReadyFor(`${account} ${scope}`);
      },
      (reason: unknown) => isWanted() && setError(guideError(reason)),
    );
    return () => {
      isHere = false;
    };
  }, [account, scope, setPending]);

  const fail = (reason: unknown) => {
    setError(guideError(reason));
    setFailures((earlier) => earlier + 1);
  };
  const send = (command: GuideCommand, withConsent: boolean) =>
    runAlone(async () => {
      if (!ready || !whileAccount(account)()) return;
      setFailures(0);
      setError('');
      try {
        const guard = captureAccount(account);
        if (withConsent) {
          const reason = profileSubmissionError(safety.state);
          if (reason) throw new Error(reason);
          await acceptProfileTerms();
          guard.assertCurrent();
        }
        const result = await carryOut(account, scope, command, setPending, forget);
        if (guard.isCurrent()) await onDone(result, command);
      } catch (reason) {
        fail(reason);
        if (hasCode(reason, 'revision_conflict')) await refresh?.();
      }
    });

  const run: CommandControl['run'] = async (action, id, input = {}, revision = null) => {
    const wanted = { action, id, input, revision };
    const payload = payloadOf(wanted);
    if (pending && payloadOf(pending) !== payload) {
      setError('Сначала проверьте, завершилась ли отправка. После этого можно изменить данные.');
      return;
    }
    const withConsent = profileConsent && action === 'profile_save_submit' && !pending;
    const known = pending && { payload: payloadOf(pending), key: pending.key };
    await send({ ...wanted, key: commandKey(known, payload).key }, withConsent);
  };

  const mayWrite = profileConsent
    ? !profileSubmissionError(safety.state)
    : canUseChat(safety.state);
  const isSent = busy || !!pending;
  const editDisabled = isSent || !ready;
  const Access = profileConsent ? ProfileConsent : ChatSafetyNotice;
  return {
    run,
    busy,
    isSent,
    editDisabled,
    disabled: editDisabled || !mayWrite,
    setError,
    fail,
    controls: (
      <>
        <Access
          state={safety.state}
          error={safety.error}
          loading={safety.loading}
          onRefresh={() => void safety.refresh()}
        />
        {busy || error || pending ? (
          <Outcome
            busy={busy}
            error={error}
            failures={failures}
            onCheck={pending && !busy ? () => void send(pending, false) : undefined}
            disabled={!mayWrite}
          />
        ) : null}
      </>
    ),
  };
}
