import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function VerifyPhoneScreen() {
  return <UpcomingScreen title="Подтверждение телефона" />;
}
