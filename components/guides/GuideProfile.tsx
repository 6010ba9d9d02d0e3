import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function GuideProfile() {
  return <UpcomingScreen title="Гид" />;
}
