import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function FavoritesScreen() {
  return <UpcomingScreen title="Избранное" />;
}
