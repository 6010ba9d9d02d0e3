/*
 * A slider over the time of a ride, worked by touch, mouse or the actions of a screen reader. It
 * keeps no time of its own: each gesture ends in onSeek, and the thumb moves only when the parent
 * passes a new timeMs. What it does keep is its width from the layout and its left edge from the
 * start of a touch.
 */
import { useRef, useState } from 'react';
import { Platform, StyleSheet, View } from 'react-native';
import type { GestureResponderEvent, ViewStyle } from 'react-native';

import { TARGET } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideDuration } from '@/lib/history/rideFigures';

const STEP_MS = 10_000;
const THUMB = 22;

/** The browser would scroll the page with the same finger. */
const HELD =
  Platform.OS === 'web' ? ({ touchAction: 'none', cursor: 'pointer' } as ViewStyle) : undefined;

interface TimeSliderProps {
  timeMs: number;
  durationMs: number;
  onSeek: (timeMs: number) => void;
}

export function TimeSlider({ timeMs, durationMs, onSeek }: TimeSliderProps) {
  // Starts at 1 and is never set below it, so that the division in follow is sound even before the
  // first layout.
  const [width, setWidth] = useState(1);
  /** The slider's left edge on the page while a finger is on it. */
  const left = useRef(0);
  // A ride without duration keeps the thumb at the start instead of dividing by zero.
  const progress = durationMs > 0 ? timeMs / durationMs : 0;
  const seconds = Math.round(timeMs / 1000);

  // With the left edge at 20, a width of 200 and a ride of 60,000 ms, a finger at 70 asks for
  // 15,000 ms. The result is not clamped: a finger that has left the slider gives a time below
  // zero or beyond the duration, and onSeek has to cope with it. The same goes for the steps of
  // the accessibility actions.
  const follow = ({ nativeEvent }: GestureResponderEvent) =>
    onSeek(((nativeEvent.pageX - left.current) / width) * durationMs);

  return (
    <View
      accessible
      accessibilityRole="adjustable"
      accessibilityLabel="Время на маршруте"
      aria-valuemin={0}
      aria-valuemax={Math.round(durationMs / 1000)}
      aria-valuenow={seconds}
      aria-valuetext={formatRideDuration(timeMs / 1000)}
      accessibilityActions={[
        { name: 'increment', label: 'Вперёд на 10 секунд' },
        { name: 'decrement', label: 'Назад на 10 секунд' },
      ]}
      onAccessibilityAction={({ nativeEvent: { actionName } }) =>
        onSeek(timeMs + (actionName === 'increment' ? STEP_MS : -STEP_MS))
      }
      onLayout={({ nativeEvent }) => setWidth(Math.max(1, nativeEvent.layout.width))}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={(event) => {
        // Must be set before follow reads it. The rail and the thumb take no pointer events, so
        // locationX is measured from the slider itself and the difference is its left edge.
        left.current = event.nativeEvent.pageX - event.nativeEvent.locationX;
        follow(event);
        // Keeps the finger from the scrolling page around the slider.
        return true;
      }}
      onResponderMove={follow}
      style={[sheet.slider, HELD]}
    >
      <View pointerEvents="none" style={sheet.rail}>
        <View style={[sheet.done, { width: `${progress * 100}%` }]} />
      </View>
      <View pointerEvents="none" style={[sheet.thumb, { left: progress * width - THUMB / 2 }]} />
    </View>
  );
}

/**
 * The slider is as high as a touch target while the rail is only 6, so a finger needn't hit the
 * rail. The thumb is shifted by half its size to centre it on the time: halfway along a width of
 * 200 its left is 89.
 */
const sheet = StyleSheet.create({
  slider: { height: TARGET.least, justifyContent: 'center' },
  rail: { height: 6, borderRadius: 3, overflow: 'hidden', backgroundColor: COLORS.border },
  done: { height: '100%', backgroundColor: COLORS.accent },
  thumb: {
    position: 'absolute',
    width: THUMB,
    height: THUMB,
    borderRadius: THUMB / 2,
    borderWidth: 3,
    borderColor: '#FFFFFF',
    backgroundColor: COLORS.accent,
  },
});
