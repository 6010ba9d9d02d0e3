import { Button } from '@/components/ui/Button';

interface ClubButtonProps {
  children: string;
  onPress: () => void;
  disabled?: boolean;
  /** The one next step. */
  primary?: boolean;
}

/** The button of club screens, and of invitations elsewhere. */
export function ClubButton({ children, primary = false, ...button }: ClubButtonProps) {
  return <Button title={children} kind={primary ? 'primary' : 'accent'} {...button} />;
}
