import { parseUrl } from '@/lib/platform/url';
import { safeSocialUrl } from '@/lib/social/safeSocialUrl';

/*
 * A profile stores links as whole addresses; riders type nicks or paste what their browser shows.
 */

export type SocialNetwork = 'instagram' | 'telegram' | 'vk' | 'other';

/** One row of the profile editor. */
export interface SocialLink {
  id: string;
  network: SocialNetwork;
  /** As typed: a nick, with or without "@", or a link. */
  value: string;
}

type ParsedSocialLink =
  { url: string; handle: string; error?: undefined } | { url?: undefined; error: string };

/** In the order in which the editor offers them. */
export const SOCIAL_NETWORKS: readonly { id: SocialNetwork; label: string; host: string }[] = [
  { id: 'instagram', label: 'Instagram', host: 'instagram.com' },
  { id: 'telegram', label: 'Telegram', host: 't.me' },
  { id: 'vk', label: 'ВКонтакте', host: 'vk.com' },
  { id: 'other', label: 'Другая ссылка', host: '' },
];

const OLD_TELEGRAM_HOST = 'telegram.me';
const MAX_LENGTH = 2000;
const PROFILE_LINK = /^https:\/\/[^/?#]+\/[^/?#]+\/?(?:[?#].*)?$/i;
const NOT_A_PROFILE = 'Вставьте ссылку на профиль, а не на публикацию.';

/** `reserved` are pages of the network itself, which look like nicks. */
const HANDLES: Record<
  Exclude<SocialNetwork, 'other'>,
  { rule: RegExp; reserved: readonly string[]; error: string }
> = {
  instagram: {
    rule: /^(?!\.|.*\.\.|.*\.$)[a-z0-9_.]{1,30}$/i,
    reserved: ['p', 'reel', 'reels', 'stories', 'explore', 'accounts', 'direct'],
    error:
      'Ник Instagram: до 30 латинских букв, цифр, точек или _. Без точки в начале/конце и двух точек подряд.',
  },
  telegram: {
    rule: /^[a-z][a-z0-9_]{0,31}$/i,
    reserved: ['share', 'joinchat', 'addstickers', 'proxy', 'socks', 'login', 'c', 's'],
    error:
      'Введите публичный ник Telegram: латинские буквы, цифры и _, до 32 символов. Числовой ID не подходит.',
  },
  vk: {
    rule: /^[a-z0-9_][a-z0-9_.-]*$/i,
    reserved: ['feed', 'im', 'wall', 'video', 'clips', 'login', 'settings'],
    error: 'Введите короткое имя ВКонтакте или ID, например id12345.',
  },
};

function networkOf(id: SocialNetwork) {
  return SOCIAL_NETWORKS.find((network) => network.id === id)!;
}

function matchesHost(network: SocialNetwork, hostname: string): boolean {
  const host = hostname.toLowerCase().replace(/^www\./, '');
  return host === networkOf(network).host || (network === 'telegram' && host === OLD_TELEGRAM_HOST);
}

const withoutAt = (nick: string) => nick.replace(/^@/, '');

/** The nick in a link to a rider's page. */
function handleOfLink(network: SocialNetwork, text: string): { handle: string } | string {
  const link = /^https:\/\//i.test(text) ? text : `https://${text}`;
  if (!PROFILE_LINK.test(link)) return NOT_A_PROFILE;
  const safe = safeSocialUrl(link);
  const url = safe && parseUrl(safe);
  if (!url) return 'Вставьте корректную HTTPS-ссылку на профиль.';
  if (!matchesHost(network, url.hostname) || url.port) {
    return `Нужна ссылка ${networkOf(network).label}. Проверьте выбранную соцсеть.`;
  }
  // Dots in the path may have led to another page than the typed one.
  const page = /^\/([^/]+)\/?$/.exec(url.pathname)?.[1];
  return page ? { handle: withoutAt(page) } : NOT_A_PROFILE;
}

/** The address to store for what a rider typed, or what is wrong with it. */
export function parseSocialLink(network: SocialNetwork, value: string): ParsedSocialLink {
  const text = value.trim();
  if (!text) {
    return {
      error:
        network === 'other'
          ? 'Вставьте ссылку или удалите поле.'
          : 'Введите ник или ссылку либо удалите поле.',
    };
  }
  if (text.length > MAX_LENGTH || /[\s\u0000-\u001F\u007F\\]/.test(text)) {
    return { error: 'Уберите пробелы и недопустимые символы.' };
  }
  if (network === 'other') {
    const url = safeSocialUrl(text);
    return url ? { url, handle: text } : { error: 'Нужна полная публичная ссылка с https://.' };
  }

  const found = /[/?:#]/.test(text) ? handleOfLink(network, text) : { handle: withoutAt(text) };
  if (typeof found === 'string') return { error: found };
  const isNumber = /^[1-9][0-9]*$/.test(found.handle);
  const handle = network === 'vk' && isNumber ? `id${found.handle}` : found.handle;
  const { rule, reserved, error } = HANDLES[network];
  if (!rule.test(handle) || reserved.includes(handle.toLowerCase())) return { error };
  return { url: `https://${networkOf(network).host}/${handle}`, handle };
}

/** A stored link as a row to edit; what is no plain link to a page stays a whole address. */
export function socialLinkDraft(stored: string, id: string): SocialLink {
  const safe = safeSocialUrl(stored);
  const url = safe && parseUrl(safe);
  if (url && !url.search && !url.hash) {
    for (const { id: network } of SOCIAL_NETWORKS) {
      if (network === 'other' || !matchesHost(network, url.hostname)) continue;
      const parsed = parseSocialLink(network, stored);
      if (parsed.url) return { id, network, value: parsed.handle };
    }
  }
  return { id, network: 'other', value: stored };
}

/** The few words under which a stored link is shown. */
export function socialLinkLabel(url: string): string {
  const { network, value } = socialLinkDraft(url, '');
  return network === 'other'
    ? url.replace(/^https:\/\//, '')
    : `${networkOf(network).label} · @${value}`;
}
