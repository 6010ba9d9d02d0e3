import { UpcomingScreen } from '@/components/header/UpcomingScreen';

export function FavoritesScreen() {
  return <UpcomingScreen title="Избранное" />;
}
