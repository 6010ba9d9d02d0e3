import { showAlert } from './alerts';

let launchUrl: string | null = window.location.href;

export async function openUrl(url: string): Promise<void> {
  // Addresses of other programs, like "mailto:", leave the page where it is.
  if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener');
  else window.location.assign(url);
}

export async function openAppSettings(): Promise<void> {
  showAlert(
    'Настройки браузера',
    'Разрешения для VELQ меняются по значку слева от адреса страницы.',
  );
}

export async function dialNumber(phone: string): Promise<void> {
  window.location.assign(`tel:${phone}`);
}

/**
 * The address that the page was opened with, as a link of the app: the site may be anywhere. It is
 * answered once, since a step back behind it builds all screens anew.
 */
export async function getLaunchUrl(): Promise<string | null> {
  const link = launchUrl?.replace(`${window.location.origin}/`, 'velqapp://') ?? null;
  launchUrl = null;
  return link;
}

/** Following a link loads the page anew: nothing arrives while it runs. */
export function subscribeIncomingUrls(_listener: (url: string) => void): () => void {
  return () => undefined;
}
