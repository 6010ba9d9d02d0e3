/*
 * Tries the link parser in both directions: from what a rider types to the stored address, and
 * from a stored address back to an editor row and its label. Refused inputs are matched by the
 * start of their message, which shows at which step the parser stopped.
 */
import {
  parseSocialLink,
  socialLinkDraft,
  socialLinkLabel,
  type SocialNetwork,
} from './socialLinks';

// For VK a number without a leading zero is an ID and gets "id" in front, while "0123" stays a
// name. Thirty characters is the longest Instagram nick that passes.
test.each<[SocialNetwork, string, string]>([
  ['instagram', ' @Misha_Enduro ', 'https://instagram.com/Misha_Enduro'],
  ['instagram', 'https://www.instagram.com/misha/?hl=ru', 'https://instagram.com/misha'],
  ['instagram', 'a'.repeat(30), `https://instagram.com/${'a'.repeat(30)}`],
  ['telegram', 'https://telegram.me/misha', 'https://t.me/misha'],
  ['telegram', 't.me/misha', 'https://t.me/misha'],
  ['vk', '12345', 'https://vk.com/id12345'],
  ['vk', '0123', 'https://vk.com/0123'],
  ['vk', 'wall_of_mud', 'https://vk.com/wall_of_mud'],
  ['other', 'https://Rider.Example', 'https://rider.example/'],
])('%s: %s is stored as %s', (network, text, url) => {
  // The result also carries the handle, which this comparison leaves out.
  expect(parseSocialLink(network, text)).toMatchObject({ url });
});

test.each<[SocialNetwork, string, RegExp]>([
  ['instagram', ' ', /^Введите ник/],
  ['other', '', /^Вставьте ссылку или/],
  ['telegram', 'misha petrov', /^Уберите пробелы/],
  ['instagram', 'a'.repeat(31), /^Ник Instagram/],
  ['instagram', 'mi..sha', /^Ник Instagram/],
  ['instagram', 'misha.', /^Ник Instagram/],
  ['instagram', 'Reels', /^Ник Instagram/],
  ['telegram', '7misha', /^Введите публичный ник Telegram/],
  ['vk', 'https://vk.com/wall', /^Введите короткое имя ВКонтакте/],
  ['vk', 'http://vk.com/misha', /^Вставьте ссылку на профиль/],
  ['instagram', 'https://instagram.com/p/123', /^Вставьте ссылку на профиль/],
  ['instagram', 'https://instagram.com/..', /^Вставьте ссылку на профиль/],
  ['vk', 'https://m.vk.com/misha', /^Нужна ссылка ВКонтакте/],
  ['telegram', 'https://t.me:8443/misha', /^Нужна ссылка Telegram/],
  ['telegram', 'https://misha@t.me/misha', /^Вставьте корректную HTTPS/],
  ['other', 'https://192.168.0.1/', /^Нужна полная публичная ссылка/],
])('%s: %s is refused', (network, text, error) => {
  expect(parseSocialLink(network, text).error).toMatch(error);
});

// A link with a query stays whole, because a nick would lose the "?start=1". "wall" is a reserved
// page name, so it can't become a nick either.
test.each([
  ['https://t.me/misha', 'telegram', 'misha', 'Telegram · @misha'],
  ['https://vk.com/id12345', 'vk', 'id12345', 'ВКонтакте · @id12345'],
  ['https://t.me/misha?start=1', 'other', 'https://t.me/misha?start=1', 't.me/misha?start=1'],
  ['https://vk.com/wall', 'other', 'https://vk.com/wall', 'vk.com/wall'],
  ['javascript:1', 'other', 'javascript:1', 'javascript:1'],
])('the stored %s is edited as %s', (url, network, value, label) => {
  expect(socialLinkDraft(url, '3')).toEqual({ id: '3', network, value });
  expect(socialLinkLabel(url)).toBe(label);
});
