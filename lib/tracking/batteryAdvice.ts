import { wallTime } from '@/lib/platform/clock';
import { keyValue } from '@/lib/platform/keyValue';
import { getDiagnostics } from '@/lib/platform/release';

const GIVEN = 'velq:battery-advice:v1';

/** Makers save the battery in ways of their own; the names are those of their settings. */
const STEPS: readonly [maker: RegExp, steps: string][] = [
  [
    /xiaomi|redmi|poco/i,
    'Включите «Автозапуск», затем в «Контроле активности» выберите «Нет ограничений».',
  ],
  [
    /huawei|honor/i,
    'В настройках телефона откройте «Батарея» → «Запуск приложений», отключите для VELQ ' +
      'автоматическое управление и разрешите работу в фоновом режиме.',
  ],
];
const USUAL_STEPS = 'В настройках приложения откройте «Батарея» и снимите ограничения.';

/**
 * What the rider should set so that the system leaves a ride with a dark screen alone; null when
 * it does already, can't be asked, or the rider has been told before.
 */
export async function batteryAdvice(): Promise<string | null> {
  if (await keyValue.getItem(GIVEN)) return null;
  const device = await getDiagnostics(wallTime());
  if (device?.batteryOptimizationExempt !== false) return null;
  return STEPS.find(([maker]) => maker.test(device.manufacturer ?? ''))?.[1] ?? USUAL_STEPS;
}

export function rememberBatteryAdvice(): Promise<void> {
  return keyValue.setItem(GIVEN, 'yes');
}
