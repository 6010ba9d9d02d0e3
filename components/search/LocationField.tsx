import { useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { placeLabel, type PickedPlace } from '@/lib/search/pickedPlace';

import { PlaceModal } from './PlaceModal';

interface LocationFieldProps {
  value: PickedPlace | null;
  onChange: (place: PickedPlace) => void;
  /** A place that was stored without a point. */
  city?: string | null;
  region?: string | null;
  label?: string;
  /** Empty for none. */
  description?: string;
  error?: string | null;
  disabled?: boolean;
  /** Also points outside any town. */
  allowArea?: boolean;
  /** Opens the caller's list of towns; the map is then the second way. */
  onSearchCity?: () => void;
}

export function LocationField({
  value,
  onChange,
  city,
  region,
  label = 'Город',
  description = 'Выберите точку в своём городе. В профиле будут только город и регион.',
  error,
  disabled = false,
  allowArea = false,
  onSearchCity,
}: LocationFieldProps) {
  const [isOpen, setIsOpen] = useState(false);
  const stored = placeLabel(city, region);
  const shown = value?.label || stored;
  const action = onSearchCity ? 'Выбрать из списка' : 'Выбрать на карте';
  const invitation = onSearchCity
    ? 'Поиск по названию города'
    : 'Город и регион определятся автоматически';
  const hint = shown ? 'Изменить место' : invitation;

  const openMap = () => {
    Keyboard.dismiss();
    setIsOpen(true);
  };

  return (
    <View style={sheet.field}>
      <Text style={TYPE.caption}>{label}</Text>
      <Tap
        accessibilityLabel={`${label}: ${shown || action.toLowerCase()}`}
        aria-invalid={!!error}
        disabled={disabled}
        onPress={onSearchCity ?? openMap}
        style={[sheet.selector, !!error && sheet.wrong]}
      >
        <Icon name="place" color={COLORS.accent} />
        <View style={sheet.texts}>
          <Text numberOfLines={3} style={TYPE.title}>
            {shown || action}
          </Text>
          <Text style={TYPE.caption}>{hint}</Text>
        </View>
        <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      </Tap>
      {onSearchCity ? (
        <Action title="Выбрать на карте" disabled={disabled} onPress={openMap} />
      ) : null}
      {description ? <Text style={TYPE.caption}>{description}</Text> : null}
      <ErrorText small text={error} />
      {isOpen ? (
        <PlaceModal
          initial={value}
          initialQuery={stored}
          allowArea={allowArea}
          onClose={() => setIsOpen(false)}
          onConfirm={(place) => {
            onChange(place);
            setIsOpen(false);
          }}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  field: { gap: SPACE.xs },
  selector: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: 64,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  texts: { flex: 1 },
  wrong: { borderColor: COLORS.danger },
});
