import { StyleSheet, Text } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon, type IconName } from './Icon';
import { Tap } from './Tap';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from './tokens';

interface FilterButtonProps {
  /** Names the filters and how many are set. */
  label: string;
  /** How many filters are set. */
  count: number;
  onPress: () => void;
  disabled?: boolean;
}

/** Stands beside a search field and opens the filters of its list. */
export function FilterButton({ label, count, onPress, disabled = false }: FilterButtonProps) {
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.button, count > 0 && sheet.active, pressed && sheet.pressed]}
    >
      <Icon name="filters" size={22} color={count ? COLORS.accent : COLORS.text} />
      {count ? <Text style={sheet.count}>{count}</Text> : null}
    </Tap>
  );
}

interface FilterChipProps {
  /** Nothing is drawn for a filter that isn't set. */
  text: string | undefined;
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** Before the text, where a press changes the filter instead of removing it. */
  icon?: IconName;
}

/** A filter that is set: a press takes it away. */
export function FilterChip({ text, label, onPress, disabled = false, icon }: FilterChipProps) {
  if (!text) return null;
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.chip, pressed && sheet.pressed]}
    >
      {icon ? <Icon name={icon} size={18} color={COLORS.accent} /> : null}
      <Text numberOfLines={1} style={sheet.text}>
        {text}
      </Text>
      {icon ? null : <Icon name="close" size={16} color={COLORS.textSecondary} />}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    minWidth: 52,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  active: { borderColor: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
  count: { ...TYPE.strong, color: COLORS.accent },
  chip: {
    minHeight: TARGET.least,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surface,
  },
  text: { ...TYPE.body, flexShrink: 1 },
});
