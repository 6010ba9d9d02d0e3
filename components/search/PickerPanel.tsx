import { ActivityIndicator, Keyboard, StyleSheet, Text, TextInput, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { INPUT, SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { openAppSettings } from '@/lib/platform/links';
import type { GeoPoint } from '@/lib/geo/coordinate';
import type { PlacePickerState } from '@/lib/search/placePicker';

/** The radius as it is typed; `km` is null while that is no valid radius. */
interface RadiusInput {
  text: string;
  km: number | null;
  onChange: (text: string) => void;
  onTyping: (typing: boolean) => void;
}

interface PickerPanelProps {
  state: PlacePickerState;
  radius?: RadiusInput;
  onRetry: (point: GeoPoint) => void;
  onConfirm: () => void;
}

/** What has been picked, what went wrong, and the button that takes it. */
export function PickerPanel({ state, radius, onRetry, onConfirm }: PickerPanelProps) {
  const { point, place, busy, saving, lookupError, saveError } = state;
  const disabled = busy || saving;
  const isRadiusValid = !radius || radius.km !== null;
  let title = place?.label ?? 'Нажмите точку на карте';
  if (radius) {
    title =
      point && radius.km ? `События в радиусе ${radius.km} км` : 'Выберите центр зоны на карте';
  }
  return (
    <View style={sheet.panel}>
      <View accessibilityLiveRegion="polite" style={sheet.summary}>
        {busy ? (
          <View style={sheet.row}>
            <ActivityIndicator size="small" color={COLORS.accent} />
            <Text style={TYPE.body}>Определяем место…</Text>
          </View>
        ) : (
          <>
            <Text numberOfLines={2} style={TYPE.title}>
              {title}
            </Text>
            {radius && place ? <Text style={TYPE.caption}>{place.label}</Text> : null}
          </>
        )}
      </View>
      {radius ? <RadiusRow radius={radius} editable={!saving} /> : null}
      {isRadiusValid ? null : <ErrorText tone="warning" text="Введите радиус от 1 до 20 000 км." />}
      <ErrorText tone="warning" text={saveError} />
      <ErrorText tone="warning" text={lookupError} />
      {lookupError && point ? (
        <Action
          title="Определить место ещё раз"
          disabled={disabled}
          onPress={() => onRetry(point)}
        />
      ) : null}
      {lookupError.includes('доступ') ? (
        <Action
          title="Открыть настройки приложения"
          onPress={() => void openAppSettings().catch(() => undefined)}
        />
      ) : null}
      <Button
        title={saving ? 'Сохраняем…' : radius ? 'Сохранить' : 'Выбрать это место'}
        disabled={disabled || !place || !isRadiusValid}
        busy={saving}
        onPress={onConfirm}
      />
    </View>
  );
}

function RadiusRow({ radius, editable }: { radius: RadiusInput; editable: boolean }) {
  return (
    <View style={sheet.row}>
      <Text style={TYPE.body}>Радиус</Text>
      <TextInput
        accessibilityLabel="Радиус, км"
        keyboardType="numeric"
        keyboardAppearance="dark"
        selectionColor={COLORS.accent}
        selectTextOnFocus
        disableFullscreenUI
        editable={editable}
        value={radius.text}
        onChangeText={radius.onChange}
        onFocus={() => radius.onTyping(true)}
        onBlur={() => radius.onTyping(false)}
        onSubmitEditing={() => Keyboard.dismiss()}
        style={[pickerInput, sheet.radius]}
      />
      <Text style={TYPE.body}>км</Text>
    </View>
  );
}

export const pickerInput = { ...INPUT, paddingVertical: 0, outlineWidth: 0 } as const;

const sheet = StyleSheet.create({
  panel: { gap: SPACE.m, paddingHorizontal: SCREEN_EDGE, paddingVertical: SPACE.m },
  summary: { minHeight: TARGET.least, justifyContent: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  radius: { width: 112, textAlign: 'right' },
});
