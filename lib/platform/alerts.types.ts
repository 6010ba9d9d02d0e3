export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertOptions {
  /** Whether a touch beside the dialog or the back button closes it. */
  cancelable?: boolean;
  onDismiss?: () => void;
}
