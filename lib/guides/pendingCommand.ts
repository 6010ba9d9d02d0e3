import { captureAccount } from '@/lib/account/accountGuard';
import { isRecord } from '@/lib/backend/record';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';

import { execute, isRefused, type CommandResult, type GuideCommand } from './commands';

/*
 * A command is on the phone before it leaves, so that one whose answer got lost can be sent again
 * under its key, also after a restart. Each scope, mostly a screen with its record, has one at most.
 */

const keyOf = (scope: string) => `guides:command:${scope}`;

export async function readPendingCommand(
  owner: string,
  scope: string,
): Promise<GuideCommand | null> {
  const stored = await readCache(owner, keyOf(scope));
  return isRecord(stored) && typeof stored.key === 'string'
    ? (stored as unknown as GuideCommand)
    : null;
}

/** What a command does, without its key: the same text is the same act. */
export const payloadOf = ({ action, id, input, revision }: Omit<GuideCommand, 'key'>) =>
  JSON.stringify({ action, id, input, revision });

/**
 * Stores a command, sends it, and forgets it once the server has accepted or refused it.
 * `onPending` hears what waits for an answer. `forget` drops the draft that an accepted command has
 * made good: first, so that the command is sent again rather than the draft.
 */
export async function carryOut(
  owner: string,
  scope: string,
  command: GuideCommand,
  onPending: (command: GuideCommand | null) => void,
  forget?: (command: GuideCommand) => Promise<void>,
): Promise<CommandResult> {
  const account = captureAccount(owner);
  await saveCache(owner, keyOf(scope), command);
  onPending(command);
  account.assertCurrent();
  let result: CommandResult;
  try {
    result = await execute(command);
  } catch (error) {
    if (isRefused(error)) {
      await saveCache(owner, keyOf(scope), null).catch(() => {});
      onPending(null);
    }
    throw error;
  }
  await forget?.(command);
  await saveCache(owner, keyOf(scope), null);
  onPending(null);
  return result;
}
