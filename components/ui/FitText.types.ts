import type { TextProps } from 'react-native';

export interface FitTextProps extends TextProps {
  /** How far it may shrink, as a share of its own size. */
  minimumFontScale?: number;
}
