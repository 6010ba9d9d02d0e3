import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function DeleteAccountScreen() {
  return <UpcomingScreen title="Удаление аккаунта" />;
}
