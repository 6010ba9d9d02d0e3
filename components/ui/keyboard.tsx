import { useImperativeHandle, useRef } from 'react';
import type { ReactNode, Ref, RefObject } from 'react';
import type { TextInput } from 'react-native';
import {
  KeyboardAvoidingView,
  KeyboardAwareScrollView,
  KeyboardProvider,
  KeyboardToolbar,
  type KeyboardAwareScrollViewRef,
  useReanimatedKeyboardAnimation,
} from 'react-native-keyboard-controller';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { after } from '@/lib/platform/clock';

import type {
  KeyboardAvoiderProps,
  KeyboardFooterProps,
  KeyboardFormHandle,
  KeyboardFormProps,
} from './keyboard.types';

export type * from './keyboard.types';

/** Android no longer makes room for the keyboard by itself; the root layout mounts this once. */
export function KeyboardRoot({ children }: { children: ReactNode }) {
  return <KeyboardProvider>{children}</KeyboardProvider>;
}

/** Keeps what it holds above the keyboard. */
export function KeyboardAvoider({ children, style }: KeyboardAvoiderProps) {
  return (
    <KeyboardAvoidingView behavior="padding" style={style}>
      {children}
    </KeyboardAvoidingView>
  );
}

/** Room for the bar with "Готово" and some air between it and the input. */
const ABOVE_KEYBOARD = 62;

/** A page of inputs: the one that is typed in stays in view. */
export function KeyboardForm({
  ref,
  ...props
}: KeyboardFormProps & { ref?: Ref<KeyboardFormHandle> }) {
  const scroller = useRef<KeyboardAwareScrollViewRef>(null);
  useImperativeHandle(ref, () => ({
    scrollToTop: () => scroller.current?.scrollTo({ y: 0, animated: false }),
    scrollTo: (y) => scroller.current?.scrollTo({ y, animated: true }),
  }));
  return (
    <KeyboardAwareScrollView
      ref={scroller}
      bottomOffset={ABOVE_KEYBOARD}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      {...props}
    />
  );
}

/** The system opens no keyboard for a window that has only just appeared. */
const WINDOW_READY_MS = 150;

/** Lets the rider type at once in a window that opens; its `onShow` calls it. */
export function typeInNewWindow(input: RefObject<TextInput | null>): void {
  after(WINDOW_READY_MS, () => input.current?.focus());
}

/** A bar on the keyboard that closes it. */
export function KeyboardDoneBar() {
  return <KeyboardToolbar doneText="Готово" showArrows={false} />;
}

/** The lower edge of a screen: clear of the phone's own buttons, and close to an open keyboard. */
export function KeyboardFooter({ least, style, children }: KeyboardFooterProps) {
  const { bottom } = useSafeAreaInsets();
  const { progress } = useReanimatedKeyboardAnimation();
  const inset = useAnimatedStyle(() => ({
    paddingBottom: Math.max(least, bottom * (1 - progress.value)),
  }));
  return <Animated.View style={[style, inset]}>{children}</Animated.View>;
}
