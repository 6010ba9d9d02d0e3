/*
 * Fills the database with one long conversation and measures it in a real browser. The chat is
 * first opened by its address and loaded back to its beginning, then scrolled, then opened again
 * from the inbox. After that a second phone opens the same chat, and twenty messages go out one by
 * one. Moments are taken inside the pages with Date.now(), which both pages share on one machine,
 * and their differences become the figures.
 */
import type { Page } from 'playwright-core';

import { createUser } from '@/backend/auth/users';
import { openApp } from '@/e2e/openApp';

import { report, rounded } from './report';
import { scroll } from './scroll';

/* A chat with 10,000 messages on the phone: how soon it stands, how it scrolls, and how fast words arrive. */

const MESSAGES = 10_000;
const SENT = 20;

/** Two riders who have written to each other for a year. */
const TALK = `
  update public.profiles set name = 'Мария', city = 'Коломна', onboarding_completed = true;
  insert into private.community_members (profile_id, terms_version, terms_accepted_at)
    select id, '2026-09-06', now() from public.profiles;
  insert into public.dm_conversations (user_low, user_high, requester_id, status)
    select min(id::text)::uuid, max(id::text)::uuid, min(id::text)::uuid, 'accepted'
    from public.profiles;
  insert into private.messages (kind, chat_id, id, seq, profile_id, body, content, created_at)
    select 'direct', c.id, gen_random_uuid(), n, case when n % 3 = 0 then user_low else user_high end,
      'Сообщение ' || n, '{"v": 2, "kind": "text"}',
      now() - (${MESSAGES} - n) * interval '50 minutes'
    from public.dm_conversations c, generate_series(1, ${MESSAGES}) n order by n;
  analyze;`;

/** When the page first draws the text, by the clock of this machine. */
async function drawn(page: Page, text: string): Promise<number> {
  // The function is repeated until it returns something truthy, so the time of the first
  // successful look becomes the result. A text area is left out, since the draft there may hold
  // the same words. The text goes into the XPath between double quotes and must not contain any.
  const moment = await page.waitForFunction((wanted) => {
    const path = `//*[not(self::textarea)][text()="${wanted}"]`;
    const { booleanValue } = document.evaluate(path, document, null, XPathResult.BOOLEAN_TYPE);
    return booleanValue && Date.now();
  }, text);
  return Number(await moment.jsonValue());
}

const nextPress = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // Capturing on the document runs before handlers on the button itself, so the app's own
        // work on the click is included in the time.
        const options = { capture: true, once: true };
        document.addEventListener('click', () => resolve(Date.now()), options);
      }),
  );

/** Goes back to the first message, so that the phone keeps all of them. */
async function loadAll(page: Page): Promise<void> {
  // Each try also does work: it scrolls long lists to the top and presses the button for earlier
  // messages, until the first one is there. The comparison is with the whole text, so "Сообщение
  // 10" doesn't pass for "Сообщение 1".
  const isComplete = () => {
    for (const list of document.querySelectorAll('div')) {
      if (list.scrollHeight > 2 * list.clientHeight) list.scrollTop = 0;
    }
    for (const button of document.querySelectorAll('button')) {
      if (button.textContent?.includes('Предыдущие сообщения')) button.click();
    }
    const first = '//*[text()="Сообщение 1"]';
    return document.evaluate(first, document, null, XPathResult.BOOLEAN_TYPE).booleanValue;
  };
  await page.waitForFunction(isComplete, null, { timeout: 5 * 60_000 });
}

const middle = (times: number[]) => times.sort((one, other) => one - other)[times.length >> 1]!;

async function main(): Promise<void> {
  const { backend, page, openAnotherPhone, close } = await openApp();
  try {
    const friend = await createUser(backend.db, { phone: '+79007654321', phone_confirm: true });
    await backend.db.exec(TALK);
    const { rows } = await backend.db.query<{ id: string }>('select id from dm_conversations');
    const chat = `${backend.url}/messages/${rows[0]!.id}`;
    await page.goto(chat);
    await drawn(page, `Сообщение ${MESSAGES}`);
    await loadAll(page);
    const frames = (await scroll(page)).sort((a, b) => a - b);

    await page.goto(`${backend.url}/messages`);
    const row = page.getByText(`Сообщение ${MESSAGES}`).first();
    await row.waitFor();
    // The inbox already shows the last message, so the one before it, 9999, proves that the chat
    // is drawn. The listener is asked for ahead of the click, or the press could be missed.
    const [opened, stands] = await Promise.all([
      nextPress(page),
      drawn(page, `Сообщение ${MESSAGES - 1}`),
      row.click(),
    ]);

    const other = await openAnotherPhone(friend.id);
    await other.goto(chat);
    await drawn(other, `Сообщение ${MESSAGES}`);
    const bubbles: number[] = [];
    const arrivals: number[] = [];
    for (let index = 0; index < SENT; index += 1) {
      // The index makes each text new, so that an earlier bubble can't be mistaken for this one.
      const text = `Еду, буду через ${index} минут`;
      await page.getByLabel('Сообщение', { exact: true }).fill(text);
      const [pressed, bubble, arrived] = await Promise.all([
        nextPress(page),
        drawn(page, text),
        drawn(other, text),
        page.getByRole('button', { name: 'Отправить', exact: true }).click(),
      ]);
      bubbles.push(bubble - pressed);
      arrivals.push(arrived - pressed);
    }
    // Indexes 300 and 570 are the middle and the 95 % mark of 600 sorted frames.
    report(`A chat with ${MESSAGES} messages in the browser`, [
      { step: 'Opening it from the inbox', ms: stands - opened },
      { step: 'Scrolling: median frame', ms: rounded(frames[300]!) },
      { step: 'Scrolling: 95 % of frames within', ms: rounded(frames[570]!) },
      { step: 'From "send" to the bubble', ms: middle(bubbles) },
      { step: 'From "send" to the other rider', ms: middle(arrivals) },
      { step: 'From "send" to the other rider, slowest', ms: Math.max(...arrivals) },
    ]);
  } finally {
    await close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});
