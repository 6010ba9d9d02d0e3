/*
 * Draws a row of equally wide tabs from a record of titles and marks the one whose key equals
 * `value`. The choice is the caller's: a press reports its key through `onChange`, and the mark
 * moves when `value` changes. Each tab can carry a count, which is shown as a badge and added to
 * what is read out.
 */
import { StyleSheet, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { CountBadge } from './CountBadge';
import { FitText } from './FitText';
import { Tap } from './Tap';
import { RADIUS, SPACE, TARGET, TYPE } from './tokens';

interface SegmentsProps<Key extends string> {
  /** What is switched between, for screen readers. */
  label: string;
  /**
   * The tabs follow the order of the keys as written, except that keys like "1" come first, in
   * ascending order.
   */
  options: Readonly<Record<Key, string>>;
  /** The same for screen readers, where one word says too little. */
  spoken?: Readonly<Record<Key, string>>;
  /** None is marked without one, while something else takes the place of them all. */
  value: Key | null;
  /**
   * Called for the selected tab, too, when it is pressed again.
   */
  onChange: (key: Key) => void;
  /** What waits behind them. */
  counts?: Partial<Record<Key, number>>;
  /** What is counted, for screen readers: "входящих заявок". */
  countLabel?: string;
  disabled?: boolean;
}

/**
 * For 3 and "входящих заявок" this gives "входящих заявок: 3"; without a label, the bare number.
 */
const spokenCount = (count: number, label?: string) => (label ? `${label}: ${count}` : count);

/** Two to four parts of one page, of which one shows. */
export function Segments<Key extends string>({
  label,
  options,
  spoken = options,
  value,
  onChange,
  counts,
  countLabel,
  disabled = false,
}: SegmentsProps<Key>) {
  return (
    <View accessibilityRole="tablist" accessibilityLabel={label} style={sheet.track}>
      {(Object.keys(options) as Key[]).map((key) => {
        // A key without a count has 0. Then the second part of `spoken` is `false`, and the filter
        // drops it, so that no comma is left at the end.
        const count = counts?.[key] ?? 0;
        return (
          <SectionTab
            key={key}
            title={options[key]}
            spoken={[spoken[key], count > 0 && spokenCount(count, countLabel)]
              .filter(Boolean)
              .join(', ')}
            count={count}
            selected={key === value}
            disabled={disabled}
            onPress={() => onChange(key)}
          />
        );
      })}
    </View>
  );
}

interface SectionTabProps {
  title: string;
  spoken: string;
  count: number;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

function SectionTab({ title, spoken, count, selected, disabled, onPress }: SectionTabProps) {
  return (
    <Tap
      accessibilityRole="tab"
      accessibilityLabel={spoken}
      accessibilityState={{ selected }}
      aria-selected={selected}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.segment, selected && sheet.selected]}
    >
      <FitText
        maxFontSizeMultiplier={1.3}
        style={[sheet.title, selected ? TYPE.strong : sheet.other]}
      >
        {title}
      </FitText>
      <CountBadge count={count} />
    </Tap>
  );
}

/**
 * The padding of the track, also taken off the radius of the tabs so that both curves run
 * parallel: an outer radius of 16 would give 13 inside.
 */
const INSET = 3;

const sheet = StyleSheet.create({
  track: {
    flexDirection: 'row',
    padding: INSET,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surfaceLight,
    backgroundColor: COLORS.background,
  },
  segment: {
    flex: 1,
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.xs,
    borderRadius: RADIUS.card - INSET,
  },
  selected: { backgroundColor: COLORS.surfaceLight },
  title: { flexShrink: 1, minWidth: 0 },
  other: { ...TYPE.body, color: COLORS.textSecondary },
});
