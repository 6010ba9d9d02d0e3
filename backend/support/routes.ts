/*
 * Serves a rider's support chat over HTTP and leaves the rules of the chat to database functions.
 * A middleware turns the bearer token into an account before any route runs, and the routes pass
 * on that account, never one named in the request. Known refusals of the database become
 * `HttpError`s with a text for the rider; other failures end in `onError` as a 503. Photos are
 * uploaded first, and a message then refers to one by its id.
 */
import { Hono, type Context } from 'hono';

import { bearer } from '../auth/tokens';
import { HttpError, errorResponse, isRecord, jsonResponse, limitBody, readJson } from '../http';
import { pictureSize } from '../media/pictureSize';
import { accountOfToken, connect, type Project } from '../phone/accounts';

const MAX_JSON_BYTES = 64 * 1024;
const MAX_PHOTO_BYTES = 5 * 1024 * 1024;
/** What a form adds to the file in it. */
const FORM_BYTES = 16 * 1024;

const PHOTO_TYPES: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
};

const BUCKET = 'support-photos';
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** Riders read these texts as they are. */
const refusal = (status: number, error: string) => new HttpError(status, { error });
const UNREADABLE = refusal(400, 'Поддержка не поняла запрос. Обновите приложение.');

/**
 * The keys are the error messages of the database functions. One that is not listed here reaches
 * the rider as a 503.
 */
const REFUSALS: Readonly<Record<string, HttpError>> = {
  invalid_message: refusal(400, 'Сообщение пустое или длиннее 2000 знаков'),
  photo_not_found: refusal(409, 'Фото не найдено. Прикрепите его ещё раз.'),
  message_id_conflict: refusal(409, 'Это сообщение уже отправлено с другим текстом'),
  rider_not_found: refusal(401, 'Войдите снова'),
  rate_limit: refusal(429, 'За день отправлено слишком много сообщений. Отправим позже.'),
};

/**
 * Lower case gives an id one spelling, which matters because it becomes part of a file's path.
 */
function idOf(value: unknown): string {
  if (typeof value === 'string' && UUID.test(value)) return value.toLowerCase();
  throw UNREADABLE;
}

/**
 * Goes by the content and ignores the type that the form claims. Content that can't be read and a
 * picture of another type get the same refusal.
 */
function photoType(file: Uint8Array): string {
  let type: string | undefined;
  try {
    type = PHOTO_TYPES[pictureSize(file).type ?? ''];
  } catch {
    // Not an image at all.
  }
  if (type) return type;
  throw refusal(415, 'Выберите JPEG, PNG или WebP');
}

async function bodyOf(c: Context): Promise<Record<string, unknown>> {
  const value = await readJson(c.req.raw);
  if (isRecord(value)) return value;
  throw UNREADABLE;
}

/**
 * `/api/app-support`: each rider's chat with the support team. All answers but photos are JSON, also
 * refusals: to the app, anything else means that there is no connection.
 */
export function supportRoutes(project: Project): Hono<{ Variables: { account: string } }> {
  const service = connect(project);
  const photos = service.storage.from(BUCKET);
  const app = new Hono<{ Variables: { account: string } }>();

  // The service key speaks for no rider, so the parameters must say whose chat is meant.
  async function call(name: string, parameters: Record<string, unknown>): Promise<unknown> {
    const { data, error } = await service.rpc(name, parameters);
    if (error) throw REFUSALS[error.message] ?? new Error(`${name}: ${error.message}`);
    return data;
  }

  app.use('*', async (c, next) => {
    const account = await accountOfToken(service, bearer(c.req.raw));
    if (!account) throw refusal(401, 'Войдите снова');
    c.set('account', account);
    return next();
  });
  const limitJson = limitBody(MAX_JSON_BYTES, refusal(413, 'Сообщение слишком длинное'));

  app.get('/', async (c) => c.json(await call('support_summary', { p_account: c.var.account })));

  app.get('/messages', async (c) => {
    // An absent cursor becomes null and asks for the newest page. One that is no date is refused
    // before it reaches the database.
    const before = c.req.query('before');
    if (before !== undefined && !Number.isFinite(Date.parse(before))) throw UNREADABLE;
    return c.json(
      await call('support_history', { p_account: c.var.account, p_before: before ?? null }),
    );
  });

  app.post('/messages', limitJson, async (c) => {
    const { clientMessageId, text, attachmentId } = await bodyOf(c);
    if (typeof text !== 'string') throw UNREADABLE;
    const message = await call('support_write', {
      p_account: c.var.account,
      p_client: idOf(clientMessageId),
      p_text: text,
      p_photo: attachmentId ? idOf(attachmentId) : null,
    });
    return c.json({ message });
  });

  app.post('/read', limitJson, async (c) => {
    const { messageIds } = await bodyOf(c);
    if (!Array.isArray(messageIds)) throw UNREADABLE;
    // One malformed id refuses the whole list, and nothing is marked as read.
    await call('support_read', { p_account: c.var.account, p_messages: messageIds.map(idOf) });
    return c.json({});
  });

  // The whole body may have 5 MiB plus 16 KiB, so a photo of exactly 5 MiB still fits in its form.
  // The photo itself is measured again below.
  const limitPhoto = limitBody(MAX_PHOTO_BYTES + FORM_BYTES, refusal(413, 'Выберите фото до 5 МБ'));
  app.post('/upload', limitPhoto, async (c) => {
    const form = await c.req.parseBody().catch(() => {
      throw UNREADABLE;
    });
    // The phone's own id names the file, so that a repeated upload brings nothing new.
    const id = idOf(form.uploadId);
    if (!(form.file instanceof File)) throw UNREADABLE;
    if (form.file.size > MAX_PHOTO_BYTES) throw refusal(413, 'Выберите фото до 5 МБ');
    const file = new Uint8Array(await form.file.arrayBuffer());
    // Counted first: a look at a file can take long.
    await call('support_begin_upload', { p_account: c.var.account, p_photo: id });
    const contentType = photoType(file);
    // The account is the folder, so equal ids from two riders never meet. With `upsert` a repeated
    // upload succeeds where it would otherwise conflict.
    const { error } = await photos.upload(`${c.var.account}/${id}`, file, {
      contentType,
      upsert: true,
    });
    if (error) throw error;
    return c.json({ id });
  });

  app.get('/media/:id', async (c) => {
    // Looks only in the rider's own folder; another rider's photo id ends as a 404, like one that
    // does not exist.
    const { data, error } = await photos.download(`${c.var.account}/${idOf(c.req.param('id'))}`);
    const { status } = (error ?? {}) as { status?: number };
    if (status === 400 || status === 404) throw refusal(404, 'Фото не найдено');
    if (error) throw error;
    // The file came from a rider: the headers keep the browser from guessing another type, loading
    // anything for it or storing it.
    return new Response(data, {
      headers: {
        'content-type': data.type,
        'cache-control': 'private, no-store',
        'content-security-policy': "default-src 'none'",
        'x-content-type-options': 'nosniff',
      },
    });
  });

  // Must stay last, as Hono tries handlers in the order they were added. The middleware still runs
  // before it, so an unknown address without a valid token gets 401, not 404.
  app.all('*', () => jsonResponse(404, { error: 'Такого адреса у поддержки нет' }));
  app.onError((error) => {
    if (error instanceof HttpError) return errorResponse(error);
    console.error('[Support]', error.message);
    return jsonResponse(503, { error: 'Поддержка сейчас недоступна. Повторим позже.' });
  });
  return app;
}
