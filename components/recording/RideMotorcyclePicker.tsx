/*
 * Lists the rider's motorcycles in a sheet as radio rows and reports the pressed one. It keeps no
 * state: the caller owns both the visibility and the selected id, and a press first reports the
 * choice and then asks to close. An empty garage shows a note in place of the rows, and the link
 * to add a motorcycle is there either way.
 */
import { router } from 'expo-router';
import { StyleSheet, Text } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { motorcycleName, ownMotorcycles } from '@/lib/motorcycles/motorcycle';

import { RideSheet } from './RideSheet';

interface RideMotorcyclePickerProps {
  visible: boolean;
  /**
   * Null when nothing is chosen. An id that is not in the list has the same effect: no row is
   * marked.
   */
  selected: string | null;
  onSelect: (id: string) => void;
  onClose: () => void;
}

/** Chooses the motorcycle for the next ride; keeping the choice is up to the caller. */
export function RideMotorcyclePicker({
  visible,
  selected,
  onSelect,
  onClose,
}: RideMotorcyclePickerProps) {
  const identity = useSocialAuthIdentity();
  // The selector returns the stored list as it is, and the filtering happens after it. A selector
  // that built a new array on each call could look like a change of the store every time.
  const motorcycles = ownMotorcycles(
    useAuthStore((state) => state.motorcycles),
    identity,
  );
  return (
    <RideSheet visible={visible} title="Мотоцикл из гаража" onClose={onClose}>
      {motorcycles.length === 0 ? (
        <Text style={sheet.empty}>
          Гараж пока пуст. Мотоцикл можно добавить позже; запись доступна сразу.
        </Text>
      ) : null}
      {motorcycles.map((motorcycle) => {
        const checked = motorcycle.id === selected;
        // The same name serves as visible text and accessible label. The tick is added to the text
        // alone, because screen readers get the choice from the checked state.
        const name = motorcycleName(motorcycle);
        return (
          <Tap
            key={motorcycle.id}
            accessibilityRole="radio"
            accessibilityLabel={name}
            accessibilityState={{ checked }}
            aria-checked={checked}
            onPress={() => {
              // The choice goes out before the request to close, so the caller has the id by the
              // time it hides the sheet. Pressing the marked row reports it again and closes as
              // well.
              onSelect(motorcycle.id);
              onClose();
            }}
            style={[sheet.row, checked && sheet.checked]}
          >
            <Text style={sheet.name}>
              {name}
              {checked ? ' ✓' : ''}
            </Text>
          </Tap>
        );
      })}
      <Tap
        accessibilityLabel="Добавить мотоцикл"
        onPress={() => {
          // Visibility belongs to the caller, so without this call the sheet would still be open
          // when the rider comes back from the add screen.
          onClose();
          router.push('/motorcycle/add');
        }}
        style={sheet.add}
      >
        <Icon name="plus" size={20} color={COLORS.accent} />
        <Text style={sheet.addText}>Добавить мотоцикл →</Text>
      </Tap>
    </RideSheet>
  );
}

/**
 * A plain row has a border in the colour of its own background. Marking it changes colours but not
 * the border width, so the rows don't shift.
 */
const sheet = StyleSheet.create({
  empty: { ...TYPE.body, color: COLORS.textSecondary },
  row: {
    minHeight: 56,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surfaceLight,
    backgroundColor: COLORS.surfaceLight,
  },
  checked: { borderColor: COLORS.accent, backgroundColor: COLORS.background },
  name: { ...TYPE.title },
  add: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.s,
  },
  addText: { ...TYPE.title, color: COLORS.accent },
});
