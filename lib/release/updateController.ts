/*
 * Keeps one store with the state of the update check and moves it through its statuses. A check
 * finds the installation, reads the stored snooze, fetches the row of the installation's channel
 * and turns it into a status; a channel chosen by hand is stored and checked at once. Opening an
 * update checks afresh first and opens the release only if it is still available. Calls that
 * arrive while a check runs share that run.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';

import { isRecord } from '@/lib/backend/record';
import { startLimited } from '@/lib/platform/timeLimit';

import {
  availableRelease,
  channelsFor,
  hasExpired,
  isChannel,
  parseRelease,
  releaseKey,
  type AppInstallation,
  type AppRelease,
  type ReleaseChannel,
} from './release';

export type UpdateStatus =
  | 'idle'
  | 'checking'
  /** This copy isn't updated by any channel. */
  | 'unsupported'
  | 'select-channel'
  | 'available'
  | 'current'
  | 'unpublished'
  | 'error';

/** The rider has put this release off. */
interface UpdateSnooze {
  key: string;
  /** Epoch ms. */
  until: number;
}

export interface UpdateState {
  status: UpdateStatus;
  installation: AppInstallation | null;
  /**
   * Set with `available` and `current`, and still held while the next check runs.
   */
  release: AppRelease | null;
  snooze: UpdateSnooze | null;
  /** The phone couldn't tell the channel, so the rider chooses it. */
  manualChannel: boolean;
  opening: boolean;
  /** Why the last step of the rider failed. */
  actionError: string | null;
}

export interface UpdatePorts {
  installation(): Promise<AppInstallation | null>;
  /** The channel's row, not yet checked, or null. */
  read(channel: ReleaseChannel, signal: AbortSignal): Promise<unknown>;
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  open(url: string): Promise<void>;
  recording(): boolean;
  now(): number;
}

const LIMIT_MS = 10_000;
const PAUSE_MS = 900_000;
const PAUSE_AFTER_FAILURE_MS = 60_000;
const SNOOZE_MS = 86_400_000;
const SNOOZE_KEY = 'velq:app-update:snooze:v1';

const RECORDING_TEXT = 'Обновить приложение можно после завершения заезда.';

const IDLE: UpdateState = {
  status: 'idle',
  installation: null,
  release: null,
  snooze: null,
  manualChannel: false,
  opening: false,
  actionError: null,
};

/** A choice holds for one build: the next one may come from elsewhere. */
function choiceKey({ platform, version, build }: AppInstallation): string {
  return `velq:app-update:channel:${platform}:${version}:${build}`;
}

function limited<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  return startLimited(LIMIT_MS, () => new Error('timeout'), work).promise;
}

function parseSnooze(text: string | null, now: number): UpdateSnooze | null {
  const record: unknown = JSON.parse(text ?? 'null');
  if (!isRecord(record) || typeof record.key !== 'string') return null;
  const until = Number.isFinite(record.until) ? Number(record.until) : Infinity;
  // A new record ends one day ahead at most, so one further off is refused: with the clock set
  // back two days, a fresh snooze would otherwise last three. An unusable `until` has become
  // Infinity and fails here too.
  return until - now <= SNOOZE_MS ? { key: record.key, until } : null;
}

/** Looks for newer versions, and takes the rider to them. The app has one, `appUpdates`. */
export function createUpdateController(ports: UpdatePorts) {
  const store: StoreApi<UpdateState> = createStore(() => IDLE);
  const { getState, setState } = store;
  let running: Promise<void> | null = null;
  // Makes the first check look: the time since then is Infinity, longer than any pause.
  let endedAt = -Infinity;
  let pauseMs = 0;
  let isSnoozeRead = false;

  async function findInstallation(): Promise<AppInstallation | null> {
    const held = getState().installation;
    // A found installation is kept; a null isn't, so the next look asks the phone again.
    if (held) return held;
    const found = await limited(() => ports.installation());
    if (!found) return null;
    const choice = found.channel ?? (await readChoice(found));
    const installation = { ...found, channel: choice };
    // Follows what the phone found, not the stored choice, so the rider can still change an
    // earlier choice.
    setState({ installation, manualChannel: found.channel === null });
    return installation;
  }

  async function readChoice(installation: AppInstallation): Promise<ReleaseChannel | null> {
    // A failed or late read counts as no choice: the rider is asked again instead of the whole
    // check failing.
    const choice = await limited(() => ports.get(choiceKey(installation))).catch(() => null);
    return isChannel(choice) && channelsFor(installation.platform).includes(choice) ? choice : null;
  }

  async function readSnooze(): Promise<void> {
    if (isSnoozeRead) return;
    // Set before the wait: a failed read isn't repeated, and later checks can't overwrite a snooze
    // made since.
    isSnoozeRead = true;
    try {
      const snooze = parseSnooze(await limited(() => ports.get(SNOOZE_KEY)), ports.now());
      if (snooze) setState({ snooze });
    } catch {
      // Then the rider is told once more.
    }
  }

  async function look(): Promise<void> {
    const installation = await findInstallation();
    if (!installation) return setState({ status: 'unsupported', release: null });
    // Has to come before `available` is set, or the banner would show for a release already put
    // off.
    await readSnooze();
    const { channel } = installation;
    if (!channel) return setState({ status: 'select-channel', release: null });
    const row = await limited((signal) => ports.read(channel, signal));
    const release = row === null ? null : parseRelease(row);
    if (release && release.channel !== channel) throw new Error('Неверный канал');
    const now = ports.now();
    if (release?.enabled && !hasExpired(release, now)) {
      const isNewer = availableRelease(release, installation, now);
      setState({ release, status: isNewer ? 'available' : 'current' });
    } else {
      setState({ release: null, status: 'unpublished' });
    }
    // The early returns above leave the pause as it was, at first 0, so that the next check looks
    // again at once.
    pauseMs = PAUSE_MS;
  }

  async function run(): Promise<void> {
    try {
      await look();
    } catch {
      setState({ status: 'error', release: null });
      pauseMs = PAUSE_AFTER_FAILURE_MS;
    }
    endedAt = ports.now();
    // `look` is awaited, so this runs after `check` has assigned `running`, even when there was
    // nothing to wait for.
    running = null;
  }

  /** Never fails: the status says how it went. Without `force` it looks only now and then. */
  function check(force = false): Promise<void> {
    if (running) return running;
    const now = ports.now();
    const { release } = getState();
    // Done before the pause is considered, so a held release that has expired goes even if no look
    // follows.
    if (release && hasExpired(release, now)) setState({ release: null, status: 'unpublished' });
    // A clock that was set back must not end the checks.
    const isRecent = now >= endedAt && now - endedAt < pauseMs;
    // After a look that ended at 1000 with a pause of 900000, a check at 900999 returns here and
    // one at 901000 looks.
    if (!force && isRecent) return Promise.resolve();
    setState({ status: 'checking', actionError: null });
    running = run();
    return running;
  }

  async function chooseChannel(channel: ReleaseChannel): Promise<void> {
    // A check still running would otherwise overwrite the state set below.
    await running;
    const { installation, manualChannel } = getState();
    if (!installation || !manualChannel) return;
    if (!channelsFor(installation.platform).includes(channel)) return;
    // `findInstallation` answers from the store, so the check below sees the new channel even if
    // storing it fails.
    setState({ installation: { ...installation, channel }, release: null, status: 'idle' });
    await limited(() => ports.set(choiceKey(installation), channel)).catch(() => undefined);
    await check(true);
  }

  /** The rider hears of this release again in a day. */
  async function snooze(): Promise<void> {
    const { release } = getState();
    if (!release) return;
    const record = { key: releaseKey(release), until: ports.now() + SNOOZE_MS };
    // Set before the write, so the banner goes at once and stays away in this run even if the
    // write fails.
    setState({ snooze: record });
    await limited(() => ports.set(SNOOZE_KEY, JSON.stringify(record))).catch(() => undefined);
  }

  /** Answers what went wrong, for the rider. */
  async function openRelease(): Promise<string | null> {
    if (ports.recording()) return RECORDING_TEXT;
    const { status, release, installation } = getState();
    const isThere =
      status === 'available' &&
      release !== null &&
      installation !== null &&
      availableRelease(release, installation, ports.now());
    if (!isThere) {
      return status === 'error'
        ? 'Не удалось проверить обновление. Проверьте интернет и повторите.'
        : 'Это обновление больше недоступно.';
    }
    try {
      await limited(() => ports.open(release.url));
      return null;
    } catch {
      // A ride may have begun while the link was opening.
      return ports.recording()
        ? RECORDING_TEXT
        : 'Не удалось открыть обновление. Повторите попытку.';
    }
  }

  /** Never fails: `actionError` says why nothing has opened. */
  async function openUpdate(): Promise<void> {
    if (getState().opening) return;
    if (ports.recording()) return setState({ actionError: RECORDING_TEXT });
    setState({ opening: true, actionError: null });
    // Forced, so that a release withdrawn within the pause isn't opened.
    await check(true);
    const actionError = await openRelease();
    setState({ opening: false, actionError });
  }

  return { store, check, chooseChannel, snooze, openUpdate };
}

/** Whether the rider is to be told of a newer version now. */
export function showUpdateBanner(state: UpdateState, recording: boolean, now: number): boolean {
  const { status, release, installation, snooze } = state;
  if (recording || status !== 'available' || !release || !installation) return false;
  // The key has to match, so a release with another key shows despite the snooze. At `until`
  // itself the release shows again.
  const isPutOff = snooze?.key === releaseKey(release) && snooze.until > now;
  return !isPutOff && availableRelease(release, installation, now);
}
