/*
 * Draws the controls below the map: speed legend, play and pause, playback rate, elapsed time and
 * slider. It keeps no state of its own. Position, rate and the two button actions come from
 * `playback`, and a move of the slider is reported through `onSeek`, so what is shown changes when
 * the parent passes new values.
 */
import { StyleSheet, Text, View } from 'react-native';
import type { EdgeInsets } from 'react-native-safe-area-context';

import { FitText } from '@/components/ui/FitText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideDuration } from '@/lib/history/rideFigures';
import type { SpeedRoute } from '@/lib/session/speedRoute';

import { SpeedLegend } from './SpeedLegend';
import { TimeSlider } from './TimeSlider';
import type { Playback } from './usePlayback';

interface PlaybackPanelProps {
  route: SpeedRoute;
  playback: Playback;
  /**
   * Takes milliseconds, the same unit as `timeMs` and `durationMs` of the playback.
   */
  onSeek: (timeMs: number) => void;
  /** Buttons and slider share one row, where the screen is low. */
  low: boolean;
  /** What the system covers of the panel. */
  insets: EdgeInsets;
}

export function PlaybackPanel({ route, playback, onSeek, low, insets }: PlaybackPanelProps) {
  const { timeMs, durationMs, playing, rate, toggle, changeRate } = playback;
  // Built once and placed in one of two spots: beside the buttons when `low`, below them
  // otherwise. The spots have different parents, so React mounts the slider anew when `low`
  // changes and any state inside it starts over.
  const slider = <TimeSlider timeMs={timeMs} durationMs={durationMs} onSeek={onSeek} />;
  // The formatter takes seconds, hence the division: a position of 59000 ms goes in as 59.
  const time = `${formatRideDuration(timeMs / 1000)} / ${formatRideDuration(durationMs / 1000)}`;
  // System insets are added to the panel's own padding, so the gap remains where an inset is zero.
  // The top inset is left out, because the panel's upper edge doesn't use it. The label of the
  // rate button names the rate now in force, not the one that a press will bring.
  return (
    <View
      style={[
        sheet.panel,
        {
          paddingBottom: insets.bottom + SPACE.m,
          paddingLeft: insets.left + SPACE.l,
          paddingRight: insets.right + SPACE.l,
        },
      ]}
    >
      <SpeedLegend maxSpeed={route.maxSpeed} hasUnknownSpeed={route.hasUnknownSpeed} />
      <View style={sheet.row}>
        <Tap
          accessibilityLabel={playing ? 'Пауза' : 'Воспроизвести заезд'}
          onPress={toggle}
          style={[sheet.button, sheet.play]}
        >
          <Icon name={playing ? 'pause' : 'play'} color={COLORS.text} />
        </Tap>
        <Tap
          quick
          accessibilityLabel={`Скорость воспроизведения ${rate}x`}
          onPress={changeRate}
          style={sheet.button}
        >
          <Text maxFontSizeMultiplier={1.3} style={sheet.rate}>
            {rate}x
          </Text>
        </Tap>
        <View style={sheet.beside}>
          <FitText style={[sheet.time, low && sheet.aboveSlider]}>{time}</FitText>
          {low ? slider : null}
        </View>
      </View>
      {low ? null : slider}
    </View>
  );
}

/**
 * The buttons have a fixed size, which is why the rate text inside them may grow by no more than
 * 1.3 times with the system font.
 */
const sheet = StyleSheet.create({
  panel: {
    paddingTop: SPACE.m,
    gap: SPACE.xs,
    backgroundColor: COLORS.surface,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s, marginTop: SPACE.xs },
  button: {
    width: TARGET.least,
    height: TARGET.least,
    borderRadius: RADIUS.pill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  play: { backgroundColor: COLORS.accent },
  rate: { ...TYPE.strong, ...TABULAR },
  beside: { flex: 1, minWidth: 0, marginLeft: SPACE.s },
  time: { ...TYPE.strong, ...TABULAR, textAlign: 'right' },
  // The slider reaches further up than it looks.
  aboveSlider: { fontSize: 13, lineHeight: 16, marginBottom: -SPACE.s },
});
