import { UpcomingScreen } from '@/components/shell/UpcomingScreen';

export function EditProfileScreen() {
  return <UpcomingScreen title="Редактировать профиль" head="none" />;
}
