import type { ReactElement, ReactNode } from 'react';
import type { RefreshControlProps, StyleProp, ViewStyle } from 'react-native';

export interface KeyboardFormProps {
  children: ReactNode;
  contentContainerStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
  refreshControl?: ReactElement<RefreshControlProps>;
  /** Free room between the keyboard and the input: 62 by default, for the bar with "Готово". */
  bottomOffset?: number;
  /** Off while something on the page follows the finger. */
  scrollEnabled?: boolean;
}

/** What a form may ask of the page it scrolls in. */
export interface KeyboardFormHandle {
  scrollToTop(): void;
  /** Moves there smoothly. */
  scrollTo(y: number): void;
}

export interface KeyboardAvoiderProps {
  children: ReactNode;
  /** Its lower padding is the keyboard's: a `KeyboardFooter` inside keeps clear of the phone's buttons. */
  style?: StyleProp<ViewStyle & { paddingBottom?: never }>;
}

export interface KeyboardFooterProps {
  children: ReactNode;
  /** Room below that always stays. */
  least: number;
  style?: StyleProp<ViewStyle>;
}
