import { useRef, useState } from 'react';
import { Keyboard, Pressable, StyleSheet, Text, View, type TextInput } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SearchField } from '@/components/ui/SearchField';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { DISCIPLINES, EXPERIENCE } from '@/lib/profile/riderLabels';
import { countRiderFilters, type DirectoryFilters } from '@/lib/social/directoryPages';

import { RiderFilterSheet, type PlaceChoice } from './RiderFilterSheet';

interface DirectoryHeaderProps {
  filters: DirectoryFilters;
  choice: PlaceChoice | null;
  ready: boolean;
  onChange: (filters: DirectoryFilters, choice: PlaceChoice | null) => void;
}

/** The search by name, and what narrows the list. */
export function DirectoryHeader({ filters, choice, ready, onChange }: DirectoryHeaderProps) {
  const input = useRef<TextInput>(null);
  const [open, setOpen] = useState(false);
  const count = countRiderFilters(filters);
  const { region, cityRegion, discipline, experience } = filters;
  const change = (changes: Partial<DirectoryFilters>) =>
    onChange({ ...filters, ...changes }, choice);
  const openSheet = () => {
    Keyboard.dismiss();
    setOpen(true);
  };
  return (
    <View style={sheet.header}>
      <View style={sheet.search}>
        <View style={sheet.field}>
          <SearchField
            ref={input}
            label="Поиск райдера по имени"
            placeholder="Найти райдера"
            text={filters.search}
            onChange={(search) => change({ search })}
          />
        </View>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={count ? `Фильтры, выбрано ${count}` : 'Фильтры'}
          accessibilityState={{ disabled: !ready }}
          disabled={!ready}
          onPress={openSheet}
          style={({ pressed }) => [
            sheet.filters,
            count > 0 && sheet.active,
            pressed && sheet.pressed,
          ]}
        >
          <Icon name="filters" size={22} color={count ? COLORS.accent : COLORS.text} />
          {count ? <Text style={sheet.count}>{count}</Text> : null}
        </Pressable>
      </View>
      <View style={sheet.chips}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Место поиска: ${region || 'все регионы'}. Изменить фильтры`}
          disabled={!ready}
          onPress={openSheet}
          style={({ pressed }) => [sheet.chip, pressed && sheet.pressed]}
        >
          <Icon name="place" size={18} color={COLORS.accent} />
          <Text numberOfLines={1} style={sheet.chipText}>
            {[...new Set([region, cityRegion])].filter(Boolean).join(' · ') || 'Все регионы'}
          </Text>
        </Pressable>
        <AppliedFilter
          label="Убрать фильтр дисциплины"
          text={(DISCIPLINES as Record<string, string>)[discipline]}
          onRemove={() => change({ discipline: '' })}
        />
        <AppliedFilter
          label="Убрать фильтр опыта"
          text={(EXPERIENCE as Record<string, string>)[experience]}
          onRemove={() => change({ experience: '' })}
        />
      </View>
      <OverlayPresence>
        {open ? (
          <RiderFilterSheet
            filters={filters}
            choice={choice}
            onClose={() => setOpen(false)}
            onApply={(next, place) => {
              setOpen(false);
              onChange({ ...next, search: filters.search }, place);
            }}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

interface AppliedFilterProps {
  label: string;
  text: string | undefined;
  onRemove: () => void;
}

function AppliedFilter({ label, text, onRemove }: AppliedFilterProps) {
  if (!text) return null;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onRemove}
      style={({ pressed }) => [sheet.chip, pressed && sheet.pressed]}
    >
      <Text style={sheet.chipText}>{text}</Text>
      <Icon name="close" size={16} color={COLORS.textSecondary} />
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  header: { gap: SPACE.m, paddingTop: SPACE.s, paddingBottom: SPACE.s },
  search: { flexDirection: 'row', gap: SPACE.s },
  field: { flex: 1 },
  filters: {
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
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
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
  chipText: { ...TYPE.body, flexShrink: 1 },
});
