/*
 * Warns that the phone may stop a recording, and explains the remedy in an alert on request. The
 * advice is loaded on mount, and its text doubles as the switch that shows the notice.
 */
import { useEffect, useState } from 'react';

import { Notice } from '@/components/ui/Notice';
import { showAlert } from '@/lib/platform/alerts';
import { batteryAdvice, rememberBatteryAdvice } from '@/lib/tracking/batteryAdvice';

import { openGpsSettings } from './gpsAlerts';

/** Phones end apps to save their battery, and a ride with them: the rider is told once how not to. */
export function BatteryNotice() {
  const [steps, setSteps] = useState<string | null>(null);
  useEffect(() => {
    // Advice that arrives after unmounting is dropped. A failed lookup leaves steps at null, so no
    // notice appears.
    let isOpen = true;
    batteryAdvice().then(
      (advice) => isOpen && setSteps(advice),
      () => undefined,
    );
    return () => {
      isOpen = false;
    };
  }, []);
  if (!steps) return null;

  // The notice hides at once, even if remembering fails. The alert can still use steps, since this
  // closure keeps the old text. Without this press nothing is remembered.
  const explain = () => {
    setSteps(null);
    void rememberBatteryAdvice().catch(() => undefined);
    showAlert('Запись с погасшим экраном', `Разрешите VELQ работать без ограничений. ${steps}`, [
      { text: 'Понятно', style: 'cancel' },
      { text: 'Настройки', onPress: openGpsSettings },
    ]);
  };
  return (
    <Notice
      icon="alert"
      tone="warning"
      text="Чтобы сберечь заряд, телефон может остановить запись."
      action={{ title: 'Что сделать', onPress: explain }}
    />
  );
}
