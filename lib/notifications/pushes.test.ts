/*
 * Runs phone registration, the notification switches, taps and the unread bell against a test
 * backend and a simulated device. One backend and two riders serve all tests, while the device,
 * the registered phones and the preferences are cleared before each. startApp plays a launch of
 * the app: it restarts it, signs a rider in and hands out the modules of that launch. Work that
 * goes on in the background is awaited with eventually, and passTime moves the clock for timers.
 */
import { supabase } from '@/lib/backend/client';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';
import { openedRoutes } from '@/test/platform/navigation';
import {
  getLastNotificationTap,
  notificationTray,
  PUSH_TOKEN,
  setNotificationsAllowed,
  setPushServiceAnswers,
  tapNotification,
  wasNotificationPermissionAsked,
} from '@/test/platform/notifications';
import { holdAnswers } from '@/test/silentServer';

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
});
afterAll(() => backend.close());
beforeEach(async () => {
  resetDevice();
  // The database outlives each test. A phone left over from an earlier one would spoil the checks
  // that compare the whole table.
  await backend.db.exec(
    'delete from private.devices; delete from private.notification_preferences',
  );
});
afterEach(() => {
  jest.restoreAllMocks();
  // A trouble that a failed test never used up would otherwise hit the requests of the next one.
  backend.trouble.clear();
});

/** The app as it starts on the phone for this rider; an earlier one has ended. */
async function startApp(rider: TestRider | null) {
  // The restart comes before the imports, so that they give the modules of this launch and not
  // those of an earlier one with its state.
  restartApp();
  const { signIn } = await import('@/test/signIn');
  await signIn(rider);
  return {
    signIn,
    ...(await import('./pushRegistration')),
    ...(await import('./keepRegistered')),
    ...(await import('./phoneNotifications')),
    ...(await import('./notificationPreferences')),
    ...(await import('./tapHandlers')),
  };
}

/**
 * Reads the table itself, past the app, as pairs of token and owner. An empty list means that no
 * phone is registered for anybody.
 */
async function phones(): Promise<unknown[]> {
  const { rows } = await backend.db.query<{ token: string; profile_id: string }>(
    'select token, profile_id from private.devices',
  );
  return rows.map(({ token, profile_id: owner }) => [token, owner]);
}

describe('this phone', () => {
  test('follows the switch for pushes, on and off', async () => {
    const app = await startApp(anna);
    const stop = app.startPushRegistration(anna.id);
    await eventually(async () => expect(await phones()).toEqual([[PUSH_TOKEN, anna.id]]));
    // From here on the test doesn't call the registration: saving the switch alone has to remove
    // the row, and later bring it back.
    await app.saveNotificationPreferences(anna.id, { push_enabled: false });
    await eventually(async () => expect(await phones()).toEqual([]));
    await app.saveNotificationPreferences(anna.id, { push_enabled: true });
    await eventually(async () => expect(await phones()).toEqual([[PUSH_TOKEN, anna.id]]));
    stop();
  });

  test('is known again after a sign-out that failed, and shows nothing after one that did not', async () => {
    jest.spyOn(console, 'error').mockImplementation();
    // Her session ends with the test.
    const vera = await backend.createRider('Вера');
    const app = await startApp(vera);
    const { useAuthStore } = await import('@/lib/signIn/authStore');
    // The store is filled by hand, because the signOut under test is the store's own action.
    useAuthStore.setState({ userId: vera.id });
    const stop = app.startPushRegistration(vera.id);
    await eventually(async () => expect(await phones()).toHaveLength(1));
    // A shown notification tells the two sign-outs apart: it has to survive the failed one and
    // vanish with the other.
    await app.sendLocalNotification('Борис', 'Завтра в семь у моста');

    // The trouble lasts for one request, so the second signOut below gets through.
    backend.trouble.add('offline', 1, '/logout');
    await expect(useAuthStore.getState().signOut()).rejects.toThrow('Не удалось выйти');
    // The row may be gone for a moment while the sign-out is tried, so this waits until it is
    // there with the same owner.
    await eventually(async () => expect(await phones()).toEqual([[PUSH_TOKEN, vera.id]]));
    expect(notificationTray().presented).toHaveLength(1);

    await useAuthStore.getState().signOut();
    await eventually(() => expect(notificationTray().presented).toEqual([]));
    expect(await phones()).toEqual([]);
    stop();
  });

  test('tries again when the push service never answers', async () => {
    const warning = jest.spyOn(console, 'warn').mockImplementation();
    const app = await startApp(anna);
    setPushServiceAnswers(false);
    const stop = app.startPushRegistration(anna.id);
    // Each attempt of this check moves the clock by another 30 seconds, until the warning shows
    // that the registration has given up waiting. A single step might come before its timer is
    // set.
    await eventually(() => {
      passTime(30_000);
      expect(warning).toHaveBeenCalled();
    });
    setPushServiceAnswers(true);
    // The service answers again by now, so the retry that this step brings about can succeed.
    passTime(30_000);
    await eventually(async () => expect(await phones()).toHaveLength(1));
    stop();
  });

  test('is taken back when the rider leaves while it registers', async () => {
    const app = await startApp(anna);
    // Not awaited on purpose: the revoke below has to arrive while this registration is still
    // under way.
    const registered = app.registerPushToken(anna.id);
    // The request is on its way.
    await eventually(async () => expect(await phones()).toHaveLength(1));
    await app.revokePushToken();
    await registered;
    expect(await phones()).toEqual([]);
    // A phone that has died in between knows the token as well.
    await app.registerPushToken(anna.id);
    // Nothing is registered in this launch, so the revoke can't lean on a token that is merely
    // held in memory.
    const next = await startApp(anna);
    await next.revokePushToken();
    expect(await phones()).toEqual([]);
  });

  test('is taken back also when the account changed while it registered', async () => {
    const app = await startApp(anna);
    const { setSocialAuthIdentity } = await import('@/lib/account/identity');
    // The server still carries out the request and only its answer is held back. That is why the
    // row can appear below before the app hears of it.
    const release = holdAnswers('register_device');
    const registered = app.registerPushToken(anna.id);
    await eventually(async () => expect(await phones()).toHaveLength(1));
    setSocialAuthIdentity(null);
    release();
    // The row was written, yet the answer is null, because the identity changed before it arrived.
    expect(await registered).toBeNull();
    // Anna is back, and the row left by the registration that answered null must still be found
    // and removed.
    setSocialAuthIdentity(anna.id);
    await app.revokePushToken();
    expect(await phones()).toEqual([]);
  });

  test('belongs to whoever signs in on it next', async () => {
    const app = await startApp(anna);
    await app.registerPushToken(anna.id);
    await app.signIn(boris);
    // With Boris signed in, a registration for Anna gets null. His own then takes the token over,
    // so the table ends with one row and not two.
    expect(await app.registerPushToken(anna.id)).toBeNull();
    expect(await app.registerPushToken(boris.id)).toBe(PUSH_TOKEN);
    expect(await phones()).toEqual([[PUSH_TOKEN, boris.id]]);
  });

  test('gets nothing without the permission, which is asked for at most once', async () => {
    jest.spyOn(console, 'warn').mockImplementation();
    const app = await startApp(anna);
    // Registers while it is allowed, so that there is a row to remove once the permission is gone.
    await app.registerPushToken(anna.id);
    setNotificationsAllowed(false);
    // Without requestPermission the refusal is only noticed: the rider sees no question, but the
    // phone is taken off the server all the same.
    expect(await app.registerPushToken(anna.id, { requestPermission: false })).toBeNull();
    expect(wasNotificationPermissionAsked()).toBe(false);
    expect(await phones()).toEqual([]);
    expect(await app.registerPushToken(anna.id)).toBeNull();
    expect(wasNotificationPermissionAsked()).toBe(true);
  });
});

describe('the switches', () => {
  test('go back to the server one after another, and a wrong one not at all', async () => {
    const app = await startApp(anna);
    const save = (patch: object) => app.saveNotificationPreferences(anna.id, patch);
    await expect(save({})).rejects.toThrow('Неизвестная настройка уведомлений.');
    // Names are judged before values: 'no' is wrong for push_enabled too, but the unknown `sound`
    // decides the message.
    await expect(save({ push_enabled: 'no', sound: 1 })).rejects.toThrow('Неизвестная настройка');
    // Known names with values that don't fit: no boolean, an empty list, a duplicate and an
    // unknown discipline.
    for (const patch of [
      { push_enabled: 'no' },
      { disciplines: [] },
      { disciplines: ['mx', 'mx'] },
      { disciplines: ['trial'] },
    ]) {
      await expect(save(patch)).rejects.toThrow('Проверьте настройку уведомлений.');
    }
    backend.trouble.add('unavailable', 1, 'notification_preferences');
    // Both saves start without waiting for each other. As they are sent in order, the single
    // failure falls on events_enabled and the disciplines get through.
    const saves = [save({ events_enabled: false }), save({ disciplines: ['mx', 'enduro'] })];
    const [lost, saved] = await Promise.allSettled(saves);
    expect(lost!.status).toBe('rejected');
    // events_enabled is still true: the second save doesn't carry the lost change along.
    const expected = { push_enabled: true, events_enabled: true, disciplines: ['mx', 'enduro'] };
    expect(saved).toMatchObject({ value: expected });
    expect(await app.getNotificationPreferences(anna.id)).toEqual(expected);
  });

  test('saved for a rider who has left change nothing', async () => {
    const app = await startApp(anna);
    // Holds the first save at the server while the second one is queued behind it, so the account
    // changes with both unfinished.
    const release = holdAnswers('notification_preferences');
    const first = app.saveNotificationPreferences(anna.id, { events_enabled: false });
    const second = app.saveNotificationPreferences(anna.id, { push_enabled: false });
    await app.signIn(boris);
    release();
    const results = await Promise.allSettled([first, second]);
    for (const result of results) {
      // Only a rejected result has a reason, so a save that went through would fail here as well.
      expect(result).toMatchObject({ reason: { message: 'Аккаунт изменился.' } });
    }
  });
});

describe('a tap', () => {
  const ID = '0a4b1bcd-3b1c-4a52-9a5e-6f0d8a3a1c11';
  const CLUB = '0a4b1bcd-3b1c-4a52-9a5e-6f0d8a3a1c12';
  // The type serves as the tap's id too. This keeps the ids in the table below distinct and
  // explains the refresh=race_cancelled in the race's route.
  const toAnna = (type: string, fields: object = {}) => ({
    id: type,
    data: { type, recipientId: anna.id, ...fields },
  });

  test.each([
    ['app_support', {}, '/messages/support'],
    ['friend_request', {}, '/settings/connections?section=requests'],
    ['friend_accepted', {}, '/settings/connections'],
    ['race_cancelled', { raceId: ID }, `/race/${ID}?refresh=race_cancelled`],
    ['group_invitation', { groupId: ID }, `/recording/invitation/${ID}`],
    ['badge_earned', {}, '/(tabs)/profile'],
    ['comment', { sessionId: ID }, `/session/${ID}`],
    [
      'garage_maintenance',
      { motorcycleId: ID },
      { pathname: '/garage', params: { motorcycleId: ID } },
    ],
    [
      'weekend_races',
      { weekendFrom: '2030-06-01', weekendTo: '2030-06-02' },
      {
        pathname: '/(tabs)/events',
        params: { weekendFrom: '2030-06-01', weekendTo: '2030-06-02', weekendScope: 'national' },
      },
    ],
  ])('of %s opens its screen, once', async (type, fields, route) => {
    const tap = toAnna(type, fields);
    // The tap has started the app.
    tapNotification(tap);
    const app = await startApp(anna);
    app.setupNotificationHandlers();
    await eventually(() => expect(openedRoutes()).toEqual([route]));

    // The system hands it over again in a later run.
    const next = await startApp(anna);
    tapNotification(tap);
    next.setupNotificationHandlers();
    // The forgotten tap is the sign that this launch has dealt with it. Only after that does an
    // empty list of routes prove anything.
    await eventually(async () => expect(await getLastNotificationTap()).toBeNull());
    expect(openedRoutes()).toEqual([]);
  });

  test('for another account waits for it', async () => {
    const app = await startApp(boris);
    app.setupNotificationHandlers();
    tapNotification(toAnna('friend_accepted'));
    // A tap that is left waiting gives no sign, so a short real pause offers a wrong opening the
    // time to happen.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(openedRoutes()).toEqual([]);
    await app.signIn(anna);
    await eventually(() => {
      // As long as the pause between two tries in the tap handlers, so each attempt of this check
      // can set off another.
      passTime(15_000);
      expect(openedRoutes()).toEqual(['/settings/connections']);
    });
  });

  test('opens what the server still shows, and waits for a network', async () => {
    const { data: saved, error } = await anna.client.rpc('rider_connection', {
      p_peer: boris.id,
      p_action: 'request',
      p_expected_owner: anna.id,
    });
    expect([error, saved]).toEqual([null, expect.anything()]);
    const { rows } = await backend.db.query<{ id: string }>(
      `insert into public.dm_conversations (user_low, user_high, requester_id, status)
       values (least($1::uuid, $2), greatest($1::uuid, $2), $1, 'accepted') returning id`,
      [anna.id, boris.id],
    );
    const conversationId = rows[0]!.id;
    const app = await startApp(anna);
    const { setAppActivity } = await import('@/test/platform/appState');
    app.setupNotificationHandlers();

    // Fails one request, so the first try leaves the tap pending and a later one finds the
    // conversation.
    backend.trouble.add('offline', 1, 'dm_conversations');
    tapNotification(toAnna('direct_message', { conversationId }));
    // Each return to the app tries again, unless a try is still under way.
    await eventually(() => {
      setAppActivity('background');
      setAppActivity('active');
      expect(openedRoutes()).toEqual([`/messages/${conversationId}`]);
    });

    // A club that is gone: nothing opens, and the next tap isn't held up by it.
    tapNotification(toAnna('club_invite', { clubId: CLUB }));
    // No club has this id. The server's refusal ends the tap, whereas the lost network above kept
    // it waiting.
    await eventually(async () => expect(await getLastNotificationTap()).toBeNull());
    expect(openedRoutes()).toHaveLength(1);
  });
});

test('the bell counts what the inbox shows, and forgets with the account', async () => {
  // beforeEach doesn't clear this table, and any older entry would make the count differ from 1.
  await backend.db.exec('delete from public.social_notifications');
  const notify = (id: string) =>
    backend.db.query(`select private.notify($1, 'app_support', null, '{}', 'VELQ', $2)`, [
      anna.id,
      id,
    ]);
  await notify('1');
  const app = await startApp(anna);
  const { startSocialUnread } = await import('./countUnread');
  const { useSocialUnread } = await import('./socialUnread');
  const inbox = await import('./inbox');
  const count = () => useSocialUnread.getState();
  const stop = startSocialUnread(anna.id);
  await eventually(() => expect(count()).toEqual({ owner: anna.id, count: 1 }));
  const seen = jest.fn();
  const [entry] = await inbox.getSocialNotifications(seen);
  expect(seen).toHaveBeenCalledTimes(1);
  await inbox.markSocialNotificationRead(entry!.id);
  passTime(150);
  await eventually(() => expect(count()).toEqual({ owner: anna.id, count: 0 }));

  const ended = new AbortController();
  // Aborted before the call, so the read has to refuse a signal that will never fire its event
  // again.
  ended.abort();
  await expect(inbox.getSocialNotifications(undefined, ended.signal)).rejects.toThrow(
    'Загрузка отменена.',
  );
  await app.signIn(null);
  // Checked at once and before stop(), so the reset has to come from the change of account itself.
  expect(count()).toEqual({ owner: null, count: 0 });
  stop();
  await supabase.auth.signOut({ scope: 'local' });
});
