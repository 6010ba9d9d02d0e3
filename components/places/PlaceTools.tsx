/*
 * Offers two toggle-like buttons above the list, one for saved places and one for places nearby.
 * The first flips `savedOnly` in the store itself. The second only calls `onLocate`, and shows the
 * result once the parent's search has put an origin in the store. Both are drawn by `Tool`, which
 * turns selected and busy into colours, icon and accessibility state.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { usePlacesStore } from '@/lib/places/placesStore';

/**
 * With a `savedCount` of 0 the button shows the plain word, with 3 it shows "Сохранённые · 3".
 * `locating` is passed in because the parent runs the search.
 */
interface PlaceToolsProps {
  savedCount: number;
  locating: boolean;
  onLocate: () => void;
}

/** "Only what I saved" and "what is near me". */
export function PlaceTools({ savedCount, locating, onLocate }: PlaceToolsProps) {
  // A known `origin` marks the second button as selected, but a press does not clear it: it
  // locates again, and the spoken label changes to say so. Clearing the origin is up to the
  // header.
  const { savedOnly, origin, setSavedOnly } = usePlacesStore();
  return (
    <View style={sheet.row}>
      <Tool
        label="Показать только сохранённые места"
        text={savedCount > 0 ? `Сохранённые · ${savedCount}` : 'Сохранённые'}
        icon="bookmark"
        selected={savedOnly}
        onPress={() => setSavedOnly(!savedOnly)}
      />
      <Tool
        label={
          origin
            ? 'Обновить местоположение и показать ближайшие места'
            : 'Найти места рядом со мной'
        }
        text={locating ? 'Ищем…' : 'Рядом'}
        icon="locate"
        selected={origin !== null}
        busy={locating}
        onPress={onLocate}
      />
    </View>
  );
}

interface ToolProps {
  label: string;
  text: string;
  icon: IconName;
  selected: boolean;
  /**
   * Left out for the saved button, which switches at once and has nothing to wait for.
   */
  busy?: boolean;
  onPress: () => void;
}

/**
 * While busy, the button is disabled, so a second press can't start another search, and a spinner
 * takes the place of the icon. The spoken label is separate from the visible text, which is too
 * short to explain the button alone. Only the bookmark has a filled form when selected.
 */
function Tool({ label, text, icon, selected, busy = false, onPress }: ToolProps) {
  const color = selected ? COLORS.accent : COLORS.text;
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityState={{ selected, busy }}
      aria-pressed={selected}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.tool,
        selected && sheet.selected,
        pressed && { opacity: OPACITY.pressed },
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color} />
      ) : (
        <Icon name={icon} size={20} color={color} filled={selected && icon === 'bookmark'} />
      )}
      <Text numberOfLines={1} style={[sheet.text, { color }]}>
        {text}
      </Text>
    </Tap>
  );
}

/**
 * The border is there in both states, in the colour of the surface until selected. Adding it only
 * on selection would shift the content by its width. Both buttons may shrink, and a long text is
 * then cut to one line.
 */
const sheet = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACE.s },
  tool: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent },
  text: { ...TYPE.strong, flexShrink: 1 },
});
