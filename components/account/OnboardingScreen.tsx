import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function OnboardingScreen() {
  return <UpcomingScreen title="Знакомство" />;
}
