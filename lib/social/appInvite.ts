import { PUBLIC_DOCUMENTS } from '@/lib/config/settings';

export function buildAppInviteMessage(): string {
  return `Присоединяйся ко мне в VELQ — выезды, райдеры и запись поездок.\n${PUBLIC_DOCUMENTS.download}`;
}

/** The address stands in the text only: some apps show it twice otherwise. */
export function getAppInviteShareContent(): { message: string } {
  return { message: buildAppInviteMessage() };
}
