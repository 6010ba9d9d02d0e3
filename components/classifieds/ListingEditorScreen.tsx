import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function ListingEditorScreen() {
  return <UpcomingScreen title="Объявление" />;
}
