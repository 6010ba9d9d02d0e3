import type { ApplicationStatus, GuideState, RequestStatus } from '@/lib/guides/records';

/** How applications, requests, invitations and profiles stand. */
export const labels: Record<ApplicationStatus | RequestStatus | GuideState, string> = {
  pending: 'Ожидает решения',
  confirmed: 'Участие подтверждено',
  declined: 'Отклонено',
  withdrawn: 'Отозвана',
  cancelled: 'Отменено',
  requested: 'Запрос отправлен',
  offered: 'Гид предложил условия',
  accepted: 'Условия приняты',
  closed: 'Обсуждение закрыто',
  draft: 'Черновик',
  approved: 'Анкета одобрена',
  changes: 'Нужны исправления',
};
