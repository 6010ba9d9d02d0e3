import { Avatar } from '@/components/ui/Avatar';
import { clubAvatar } from '@/lib/clubs/clubApi';

interface ClubAvatarProps {
  path?: string | null;
  name: string;
  small?: boolean;
  size?: number;
  /** A picture that isn't stored yet. */
  uri?: string;
}

/** The round picture of a club, or its initial. */
export function ClubAvatar({ path, name, small = false, size, uri }: ClubAvatarProps) {
  return (
    <Avatar
      uri={uri ?? clubAvatar(path)}
      name={name || '+'}
      size={size ?? (small ? 24 : 64)}
      initials={1}
      accessibilityLabel={`Аватар клуба ${name}`}
    />
  );
}
