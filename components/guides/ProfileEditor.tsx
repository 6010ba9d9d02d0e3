import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ProfileEditor() {
  return <UpcomingScreen title="Анкета гида" />;
}
