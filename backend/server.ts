/*
 * Assembles the backend and returns a handle to it: data first, then tokens, sessions and phone
 * checks, then the app, and finally the work in the background. With a port it also listens and
 * starts realtime, the push sender and the exploration job; without one, those are left out, while
 * media checks and upkeep run either way. Parts of the backend call each other through `project`,
 * which reaches the app within the process. Closing stops whatever may still use the database
 * before the data itself is closed.
 */
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';

import type { PGlite } from '@electric-sql/pglite';

import { createApp } from './app';
import { createSessions, type Session } from './auth/sessions';
import { createTokens, publicKey, serviceKey } from './auth/tokens';
import { openData, type DataOptions } from './data';
import { playCall } from './dev/routes';
import { createTrouble, type Trouble } from './dev/trouble';
import { startExplorationJob } from './exploration/job';
import { inProcessFetch, listen, type Answer } from './listen';
import { checkMedia } from './media/checkMedia';
import type { Project } from './phone/accounts';
import { createPhoneChecks } from './phone/checks';
import {
  DEMO_PHONE,
  DEVELOPMENT_CALL_NUMBERS,
  DEVELOPMENT_SECRET,
  SUPPORT_EMAIL,
} from './settings';
import { createOpenPages } from './push/openPages';
import { startSender } from './push/sender';
import { watchChanges } from './realtime/changes';
import { serveRealtime } from './realtime/socket';
import { tidyFiles } from './storage/tidy';
import { runUpkeep } from './upkeep';
import { inventedForecasts } from './weather/invented';
import { createRelay } from './weather/relay';

const UPKEEP_MINUTES = 10;

/**
 * The fields declared here may all be left out; `startBackend` then falls back on development
 * values for the secret, the call numbers and the demo phone.
 */
export interface BackendOptions extends DataOptions {
  /** Without a port the backend answers through `fetch` alone. */
  readonly port?: number;
  readonly host?: string;
  /** The web build to serve beside the API. */
  readonly webRoot?: string;
  readonly secret?: string;
  readonly accessTokenSeconds?: number;
  /** How long after its start a phone check gets its call by itself; by default never. */
  readonly callAfterSeconds?: number;
  readonly callNumbers?: readonly string[];
  readonly phoneCountries?: readonly string[];
  readonly demoPhone?: string;
  readonly supportEmail?: string;
  /** The service whose forecasts are passed on; without one the weather is invented. */
  readonly forecastAddress?: string;
  /**
   * The clock for tokens and phone checks. The timers in `startBackend` run on real time
   * regardless.
   */
  readonly now?: () => Date;
}

export interface Backend {
  readonly url: string;
  /** The project's public key, which every client sends along. */
  readonly key: string;
  readonly db: PGlite;
  /** Answers a request within the process. */
  readonly fetch: typeof fetch;
  readonly trouble: Trouble;
  /** The call that a phone check waits for; false when none does. */
  playCall(phone: string, callNumber?: string): Promise<boolean>;
  /** A session without any check, for tests. */
  signIn(userId: string): Promise<Session>;
  /** Happens by itself from time to time. */
  runUpkeep(): Promise<void>;
  /**
   * Wait for it before opening the same data again.
   */
  close(): Promise<void>;
}

export async function startBackend(options: BackendOptions = {}): Promise<Backend> {
  const { host = '127.0.0.1', port, callAfterSeconds, now } = options;
  const data = await openData(options);
  const { db, files } = data;
  const tokens = createTokens(options.secret ?? DEVELOPMENT_SECRET, now);
  const sessions = createSessions(db, tokens, 'velq-local', options.accessTokenSeconds ?? 3600);
  const trouble = createTrouble();
  const openPages = createOpenPages();

  // Calls that are still due, kept so that closing can cancel them.
  const timers = new Set<ReturnType<typeof setTimeout>>();
  // `app` is declared further down, because the parts form a circle: the app needs the checks, the
  // checks need the project, and the project's `fetch` leads back to the app. It works as long as
  // no request is made before `app` exists.
  const answerDirectly: Answer = async (request, connection) => app.fetch(request, connection);
  const project: Project = {
    url: 'http://localhost',
    serviceKey: await serviceKey(tokens),
    fetch: inProcessFetch(answerDirectly),
  };
  const checks = createPhoneChecks({
    project,
    callNumbers: options.callNumbers ?? DEVELOPMENT_CALL_NUMBERS,
    countries: options.phoneCountries,
    demoPhone: options.demoPhone ?? DEMO_PHONE,
    now,
  });
  const app = createApp({
    db,
    files,
    tokens,
    sessions,
    trouble,
    checks,
    openPages,
    project,
    webRoot: options.webRoot,
    supportEmail: options.supportEmail ?? SUPPORT_EMAIL,
    forecasts: options.forecastAddress ? createRelay(options.forecastAddress) : inventedForecasts,
    onPhoneCheck({ phone, call_number: number }) {
      // Compared with undefined because 0 is a valid delay, which makes the call almost at once.
      if (callAfterSeconds === undefined) return;
      const timer = setTimeout(() => {
        timers.delete(timer);
        // Nobody awaits a timer's work, so a failure has to be caught here or it would be an
        // unhandled rejection.
        checks.called(phone, number.phone).catch(console.error);
      }, callAfterSeconds * 1000);
      timers.add(timer);
    },
  });
  // Requests from outside pass through `trouble`; those made through `project` use
  // `answerDirectly` and don't meet it.
  const answer: Answer = (request, connection) =>
    trouble.meet(request, () => answerDirectly(request, connection));

  let server: Server | undefined;
  // Port 0 is falsy but a real wish, so a plain truth check would skip it.
  if (port !== undefined) {
    try {
      server = await listen(answer, port, host);
    } catch (error) {
      // When the port is taken, the caller gets no handle to close, so the data opened above has
      // to be closed here.
      await data.close();
      throw error;
    }
  }
  // From here on `server &&` leaves a part undefined when there is no port, and `close` skips it
  // with `?.`.
  const changes = server && (await watchChanges(db));
  const realtime = server && changes && serveRealtime(server, tokens, changes);
  const sender = server && startSender(project, openPages);
  const stopWaking = sender && (await db.listen('pushes', sender.wake));
  const exploration = server && startExplorationJob(project);
  const stopExploring = exploration && (await db.listen('exploration_due', exploration.wake));
  let checking: Promise<void> = Promise.resolve();
  const checkNext = () => {
    // Chains each run to the one before, so two never overlap and a notification during a run
    // leads to another afterwards. The catch keeps the chain going: a rejected promise would skip
    // all later runs.
    checking = checking.then(() => checkMedia(project)).catch(console.error);
  };
  // Listens before the first run, so that media arriving in between isn't missed.
  const stopListening = await db.listen('message_media', checkNext);
  // What the last run had no time for.
  checkNext();
  // The files are tidied after the upkeep, and not at all if it fails. The timer logs such a
  // failure, while a caller of `runUpkeep` gets it.
  const keepUp = async () => {
    await runUpkeep(project);
    await tidyFiles(db, files);
  };
  const upkeep = setInterval(() => keepUp().catch(console.error), UPKEEP_MINUTES * 60_000);
  // Tests start a backend without a port: one that failed half-way must still come to its end.
  upkeep.unref();
  // Asks the server for its port, since the one in the options may be 0.
  const { port: actualPort } = (server?.address() ?? { port: 0 }) as AddressInfo;
  return {
    url: server ? `http://localhost:${actualPort}` : 'http://localhost',
    key: await publicKey(tokens),
    db,
    fetch: inProcessFetch(answer),
    trouble,
    playCall: (phone, callNumber) => playCall(db, checks, phone, callNumber),
    signIn: sessions.create,
    runUpkeep: keepUp,
    // The order matters. Timers and listeners go before the workers they wake, and `checking` is
    // awaited after its listener has stopped, when no further run can be added. The data comes
    // last, because all of these may still be using it.
    async close() {
      clearInterval(upkeep);
      timers.forEach(clearTimeout);
      realtime?.close();
      await changes?.close();
      await stopListening();
      await stopWaking?.();
      await sender?.stop();
      await stopExploring?.();
      await exploration?.stop();
      await checking;
      await new Promise<void>((resolve) => {
        if (!server) return resolve();
        // `close` refuses new connections but waits for the open ones, and a kept-alive one could
        // hold it up for long; so they are cut right after.
        server.close(() => resolve());
        server.closeAllConnections();
      });
      await data.close();
    },
  };
}
