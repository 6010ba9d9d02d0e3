import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { ACCENT_TINT, OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { failureText, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { COLORS } from '@/lib/config/palette';
import { setGeoAudience, useGeoBroadcast, type GeoAudience } from '@/lib/recording/geoBroadcast';
import { clockText } from '@/lib/time/clockText';

const OPTIONS: readonly { value: GeoAudience; label: string; detail: string; icon: IconName }[] = [
  {
    value: 'off',
    label: 'Никому',
    detail: 'Передача моей позиции выключена',
    icon: 'shield',
  },
  {
    value: 'friends',
    label: 'Друзьям',
    detail: 'Только подтверждённым друзьям',
    icon: 'riders',
  },
  {
    value: 'everyone',
    label: 'Всем райдерам',
    detail: 'Всем, кто вошёл в аккаунт VELQ',
    icon: 'globe',
  },
];

/** What the broadcast says of itself, in words for its rider; the rest needs none. */
const STATUS_TEXTS: Readonly<Record<string, string>> = {
  'Ожидаем точный GPS': 'Определяем вашу позицию…',
  'Нет свежего точного GPS; маркер скрывается по TTL':
    'Точная позиция пока недоступна. Предыдущая точка автоматически исчезнет.',
  'Точная позиция передана; в фоне обновления ограничены ОС':
    'Позиция передаётся. Когда приложение закрыто, обновления могут приостанавливаться.',
  'Отключаю: ждём подтверждения сервера': 'Передача остановлена. Подтверждаем скрытие позиции…',
  'Нет разрешения GPS; геопозиция скрыта':
    'Разрешение на геопозицию не получено. Ваша позиция скрыта.',
  'Не удалось запустить GPS; геопозиция скрыта':
    'Не удалось определить позицию. Она остаётся скрытой.',
  'Нет подтверждения сервера; повторим не раньше чем через 30 секунд':
    'Не удалось обновить позицию. Повторим, когда появится связь.',
};

/** Who sees the rider on the map. Hiding is possible at any moment. */
export function GeoVisibility() {
  const { audience, expiresAt, status, pendingOff } = useGeoBroadcast();
  const [applying, setApplying] = useState<GeoAudience | null>(null);
  const [error, setError] = useState<string | null>(null);
  /** Only the latest wish may say how it went. */
  const latest = useRef(0);
  useEffect(
    () => () => {
      latest.current += 1;
    },
    [],
  );

  const apply = async (value: GeoAudience) => {
    const change = (latest.current += 1);
    setError(null);
    setApplying(value);
    let failure: string | null = null;
    try {
      await setGeoAudience(value);
    } catch (thrown) {
      failure = failureText(
        thrown,
        [WHILE_SUSPENDED],
        'Не удалось изменить видимость. Проверьте соединение и попробуйте ещё раз.',
      );
    }
    if (latest.current !== change) return;
    setError(failure);
    setApplying(null);
  };

  const isShown = audience !== 'off';
  return (
    <View style={sheet.panel}>
      <Text style={TYPE.body}>Вы решаете, кому показывать вашу текущую позицию на карте.</Text>
      <View accessibilityRole="radiogroup" style={sheet.panel}>
        {OPTIONS.map(({ value, label, detail, icon }) => {
          const isChosen = value === audience;
          const isLocked = applying !== null && value !== 'off';
          return (
            <Tap
              key={value}
              accessibilityRole="radio"
              accessibilityLabel={`${label}. ${detail}`}
              accessibilityState={{
                checked: isChosen,
                busy: applying === value,
              }}
              aria-checked={isChosen}
              disabled={isLocked}
              onPress={() => void apply(value)}
              style={({ pressed }) => [
                sheet.option,
                isChosen && sheet.chosen,
                pressed && { opacity: OPACITY.pressed },
                isLocked && applying !== value && { opacity: OPACITY.disabled },
              ]}
            >
              <Icon name={icon} color={isChosen ? COLORS.accent : COLORS.text} />
              <View style={sheet.texts}>
                <Text style={TYPE.title}>{label}</Text>
                <Text style={TYPE.caption}>{detail}</Text>
              </View>
              {applying === value ? (
                <ActivityIndicator size="small" color={COLORS.accent} />
              ) : (
                <View style={[sheet.radio, isChosen && sheet.ticked]}>
                  {isChosen ? <Icon name="check" size={16} /> : null}
                </View>
              )}
            </Tap>
          );
        })}
      </View>
      {error ? (
        <ErrorText text={error} />
      ) : (
        <Text accessibilityLiveRegion="polite" style={TYPE.body}>
          {STATUS_TEXTS[status] ?? status}
        </Text>
      )}
      {pendingOff ? (
        <Text style={TYPE.caption}>
          Отправка остановлена. Если нет связи, последняя точка исчезнет автоматически в течение
          двух минут.
        </Text>
      ) : null}
      {isShown ? (
        <>
          {expiresAt ? (
            <Text style={TYPE.strong}>{`Видимость включена до ${clockText(expiresAt)}`}</Text>
          ) : null}
          <Button
            title="Продлить на 2 часа"
            accessibilityLabel="Продлить видимость на два часа"
            kind="secondary"
            icon="clock"
            disabled={applying !== null}
            onPress={() => void apply(audience)}
          />
        </>
      ) : null}
      <Text style={TYPE.caption}>
        Центрирование карты и запись заезда работают независимо от этой настройки.
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  panel: { gap: SPACE.m },
  option: {
    minHeight: TARGET.ride,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  chosen: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  texts: { flex: 1 },
  radio: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: COLORS.textSecondary,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { borderColor: COLORS.accent, backgroundColor: COLORS.accent },
});
