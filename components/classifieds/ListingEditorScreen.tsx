import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function ListingEditorScreen() {
  return <UpcomingScreen title="Объявление" />;
}
