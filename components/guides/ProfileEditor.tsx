import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ProfileEditor() {
  return <UpcomingScreen title="Анкета гида" />;
}
