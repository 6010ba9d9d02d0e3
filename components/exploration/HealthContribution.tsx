/*
 * Shows a section with one button that withdraws the consent to count imported workouts. A press
 * only asks; the request starts from the confirming button of the alert and runs under
 * useOneAtATime, whose busy flag drives the button's label and state.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { setExplorationHealthConsent } from '@/lib/exploration/exploration';
import { showAlert } from '@/lib/platform/alerts';

/** Takes imported workouts out of the explored land again. */
export function HealthContribution() {
  const { busy, run } = useOneAtATime();

  // The catch sits inside the task, so a failed request ends in an alert and doesn't reject the
  // promise that the alert button drops with void. Nothing is changed locally on failure, so the
  // rider can simply press again.
  const withdraw = () =>
    run(async () => {
      try {
        await setExplorationHealthConsent(false);
      } catch {
        showAlert('Настройка не сохранена', 'Проверьте соединение и повторите.');
      }
    });
  const ask = () =>
    showAlert(
      'Отключить импорт в исследовании?',
      'Его вклад и достижения будут пересчитаны на всех устройствах. Сами тренировки останутся на телефоне.',
      [
        { text: 'Отмена', style: 'cancel' },
        { text: 'Отключить', onPress: () => void withdraw() },
      ],
    );

  return (
    <View style={sheet.section}>
      <Text accessibilityRole="header" style={TYPE.title}>
        Импорт тренировок
      </Text>
      <Text style={TYPE.body}>
        Бег, велосипед и другие GPS-тренировки тоже могут открывать карту. Мотостатистика остаётся
        отдельно.
      </Text>
      <Button
        title={busy ? 'Сохраняем…' : 'Отключить вклад импорта'}
        accessibilityLabel="Отключить вклад импорта"
        kind="secondary"
        busy={busy}
        onPress={ask}
      />
    </View>
  );
}

const sheet = StyleSheet.create({ section: { gap: SPACE.m } });
