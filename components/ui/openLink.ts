import { showAlert } from '@/lib/platform/alerts';
import { openUrl } from '@/lib/platform/links';

/** Opens an address that a rider wrote. */
export function openLink(url: string): void {
  openUrl(url).catch(() => showAlert('Не удалось открыть ссылку'));
}
