import { showAlert } from '@/lib/platform/alerts';

/** Asks before the places of a whole company are given back. */
export function confirmCancel(action: () => void): void {
  showAlert(
    'Отменить участие всей компании?',
    'Все подтверждённые места освободятся. При новой заявке они могут быть уже заняты.',
    [
      { text: 'Оставить', style: 'cancel' },
      { text: 'Отменить заявку', style: 'destructive', onPress: action },
    ],
  );
}
