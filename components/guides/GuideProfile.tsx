import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function GuideProfile() {
  return <UpcomingScreen title="Гид" />;
}
