import { useImperativeHandle, useRef } from 'react';
import type { ReactNode, Ref, RefObject } from 'react';
import { ScrollView, View, type TextInput } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type {
  KeyboardAvoiderProps,
  KeyboardFooterProps,
  KeyboardFormHandle,
  KeyboardFormProps,
} from './keyboard.types';

export type * from './keyboard.types';

/* The browser makes room for its keyboard itself. */

export function KeyboardRoot({ children }: { children: ReactNode }) {
  return <>{children}</>;
}

export function KeyboardAvoider({ children, style }: KeyboardAvoiderProps) {
  return <View style={style}>{children}</View>;
}

export function KeyboardForm({
  ref,
  bottomOffset: _,
  ...props
}: KeyboardFormProps & { ref?: Ref<KeyboardFormHandle> }) {
  const scroller = useRef<ScrollView>(null);
  useImperativeHandle(ref, () => ({
    scrollToTop: () => scroller.current?.scrollTo({ y: 0, animated: false }),
    scrollTo: (y) => scroller.current?.scrollTo({ y, animated: true }),
  }));
  return <ScrollView ref={scroller} keyboardShouldPersistTaps="handled" {...props} />;
}

export function typeInNewWindow(input: RefObject<TextInput | null>): void {
  input.current?.focus();
}

export function KeyboardDoneBar() {
  return null;
}

export function KeyboardFooter({ least, style, children }: KeyboardFooterProps) {
  const { bottom } = useSafeAreaInsets();
  return <View style={[style, { paddingBottom: Math.max(least, bottom) }]}>{children}</View>;
}
