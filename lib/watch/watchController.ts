import { ownWords } from '@/lib/backend/failureText';

import {
  COMMAND_TTL_MS,
  parseWatchCommand,
  type WatchCommand,
  type WatchReply,
  type WatchStatus,
} from './watchProtocol';

const MOST_RESULTS = 100;

/**
 * Answers the commands of the watch and runs one at a time. The watch repeats a command whose reply
 * got lost: it gets the same answer again, and the command doesn't run twice.
 */
export function createWatchController(
  status: () => WatchStatus,
  execute: (command: WatchCommand) => Promise<void>,
  claim: (commandId: string) => Promise<unknown>,
  now: () => number,
): (value: unknown) => Promise<WatchReply> {
  let busy = false;
  /** By the command's id: why it failed, or null for a success. */
  const results = new Map<string, string | null>();

  const answer = (error: string | null): WatchReply =>
    error === null ? { ok: true, status: status() } : { ok: false, error, status: status() };

  const isFresh = ({ expiresAt, token }: WatchCommand) =>
    expiresAt > now() && expiresAt <= now() + COMMAND_TTL_MS && token === status().token;

  async function run(command: WatchCommand): Promise<void> {
    if ((await claim(command.id)) !== true || !isFresh(command)) {
      throw new Error('Нет подтверждённой связи с часами');
    }
    await execute(command);
    if (status().token !== command.token) throw new Error('Аккаунт изменился');
  }

  /** Why the command may not run; null when it may. */
  function refusal(command: WatchCommand): string | null {
    if (busy) return 'Дождитесь предыдущей операции';
    if (!isFresh(command)) return 'Команда устарела. Повторите действие';
    if (command.sessionId !== status().sessionId) return 'Заезд изменился. Обновите состояние';
    return null;
  }

  return async (value) => {
    const command = parseWatchCommand(value);
    if (!command) return { ok: false, error: 'Некорректная команда' };
    if (command.action === 'status') {
      return busy ? { ok: false, error: 'Дождитесь предыдущей операции' } : answer(null);
    }
    const { ownerId, token } = status();
    if (!ownerId || command.token !== token) {
      return answer('Откройте VELQ на iPhone и обновите связь');
    }
    const known = results.get(command.id);
    if (known !== undefined) return answer(known);
    const refused = refusal(command);
    if (refused) return answer(refused);

    busy = true;
    const result = await run(command).then(
      () => null,
      (error: unknown) => ownWords(error, 'Не удалось выполнить команду'),
    );
    busy = false;
    results.set(command.id, result);
    const [oldest] = results.keys();
    if (results.size > MOST_RESULTS) results.delete(oldest!);
    return answer(result);
  };
}
