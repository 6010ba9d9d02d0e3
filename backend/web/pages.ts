/*
 * Renders a few fixed texts as HTML and puts them in front of the web build. Each key of the table
 * in `pages` becomes an address, and `render` turns its paragraphs into markup on request. The
 * order of registration in `pageRoutes` decides who answers: the texts first, then the refusal for
 * API addresses, then the build's files.
 */
import { Hono } from 'hono';

import { serveStatic } from './static';

/** Plain pages that the sign-in screen and the app stores link to. */
interface Page {
  readonly title: string;
  /** Paragraphs; one that begins with "- " is a line of a list. */
  readonly text: readonly string[];
}

/**
 * A function, because the support address is part of the texts. A key is also the path of its
 * page: `privacy` is served at `/privacy`.
 */
const pages = (email: string): Readonly<Record<string, Page>> => ({
  privacy: {
    title: 'Политика конфиденциальности',
    text: [
      'VELQ хранит только то, что нужно приложению для работы:',
      '- номер телефона: по нему вы входите, другим райдерам он не виден;',
      '- имя, город, фотографию, описание, мотоциклы и другие данные профиля: их видят другие райдеры;',
      '- записанные заезды с точками маршрута: их видите только вы, пока сами не поделитесь;',
      '- отчёты диагностики, если вы включили их отправку: в них нет координат, номера телефона и сообщений, через 30 дней они удаляются.',
      'Положение на карте передаётся другим, только пока вы сами включили видимость.',
      'Мы не продаём данные и не показываем рекламу.',
      'Аккаунт можно удалить в приложении: «Настройки» → «Удаление аккаунта». Вместе с ним удаляются профиль, мотоциклы, фотографии и заезды. Если его заблокировали или на него пожаловались, остаётся отпечаток номера телефона, по которому сам номер не восстановить: блокировка действует и для нового аккаунта.',
      `Вопросы о данных: ${email}`,
    ],
  },
  terms: {
    title: 'Пользовательское соглашение',
    text: [
      'VELQ помогает записывать заезды, находить события и общаться с другими райдерами.',
      '- Вы сами отвечаете за свою безопасность, экипировку и соблюдение правил там, где едете. Маршруты и места в приложении не означают, что проезд разрешён или безопасен.',
      '- Уважайте других: без оскорблений, угроз, спама и чужих личных данных. За нарушения отправка сообщений ограничивается.',
      '- Публикуйте только те тексты и фотографии, на которые у вас есть право.',
      '- GPS и связь могут подвести. Не полагайтесь на приложение как на единственное средство навигации или помощи.',
      'Пользоваться приложением можно с подтверждённым номером телефона. Перестать можно в любой момент, удалив аккаунт в настройках.',
      `Вопросы: ${email}`,
    ],
  },
  support: {
    title: 'Поддержка',
    text: [
      `Напишите нам: ${email}`,
      'Чтобы мы быстрее разобрались, укажите модель телефона, версию приложения и что вы делали перед ошибкой.',
      '- Заезд прервался или не записался: разрешите приложению доступ к геопозиции «Всегда» и отключите для него экономию батареи. Затем отправьте отчёт: «Настройки» → «Диагностика».',
      '- Не получается войти: звоните именно с того номера, который подтверждаете, и не выключайте определение номера.',
      '- Нужно удалить аккаунт: «Настройки» → «Удаление аккаунта». Если войти не удаётся, напишите нам.',
    ],
  },
});

/**
 * Replaces in a single pass, so the ampersands it writes are not escaped again: `<` becomes
 * `&#60;`. The quote is covered too, which text inside an attribute would need.
 */
const escape = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

function render({ title, text }: Page): string {
  // Items are marked up one by one, then each unbroken run of them is wrapped: a paragraph, two
  // items and a paragraph give one list between two paragraphs. A line must hold no line break,
  // because the dot in the pattern stops there and the item would stay outside a list.
  const body = text
    .map((line) =>
      line.startsWith('- ') ? `<li>${escape(line.slice(2))}</li>` : `<p>${escape(line)}</p>`,
    )
    .join('\n')
    .replace(/(?:<li>.*<\/li>\n?)+/g, (list) => `<ul>\n${list}</ul>\n`);
  // The style is inline, so a page needs no other file and works without a web build. The links in
  // `nav` are written by hand: a page added to the table needs its own here. `body` goes in as it
  // is, since its lines were escaped above.
  return `<!doctype html>
<html lang="ru">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escape(title)} · VELQ</title>
<style>
body { margin: 0 auto; max-width: 42rem; padding: 2rem 1.25rem; background: #111; color: #fff; font: 1rem/1.55 system-ui, sans-serif; }
h1 { font-size: clamp(1.4rem, 7vw, 2rem); line-height: 1.2; overflow-wrap: break-word; }
a { color: #ff4500; } li { margin: .5rem 0; } nav { color: #8e8e93; }
</style>
</head>
<body>
<nav><a href="/">VELQ</a> · <a href="/privacy">Конфиденциальность</a> · <a href="/terms">Соглашение</a> · <a href="/support">Поддержка</a></nav>
<h1>${escape(title)}</h1>
${body}
</body>
</html>
`;
}

/** The public site: these pages and, where there is a web build, the app at all other addresses. */
export function pageRoutes(supportEmail: string, webRoot?: string): Hono {
  const app = new Hono();
  // These come before the catch-all below, so a file or route of the build with the same address
  // can't take their place.
  for (const [name, page] of Object.entries(pages(supportEmail))) {
    app.get(`/${name}`, (c) => c.html(render(page)));
  }
  // Without a build, other addresses end in Hono's own 404.
  if (!webRoot) return app;
  // A call that is reported with GET must not get the app's page for an answer.
  app.get('/api/*', (c) => c.notFound());
  const serve = serveStatic(webRoot);
  // `serve` answers null when it has no file, and `next` then leads to the 404.
  app.get('*', async (c, next) => (await serve(c.req.raw)) ?? next());
  return app;
}
