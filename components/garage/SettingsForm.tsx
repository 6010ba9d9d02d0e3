import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { getMaintenanceTemplate } from '@/lib/reference/maintenanceTemplates';
import type { EngineType } from '@/lib/reference/referenceRecords';
import { COLORS } from '@/lib/config/palette';
import type { GarageEventInput, GarageSettings } from '@/lib/garage/garageEvents';
import type { GarageProjection } from '@/lib/garage/projection';
import { requestGarageNotificationPermission } from '@/lib/garage/reminders';
import { wallTime } from '@/lib/platform/clock';
import { localToday } from '@/lib/time/calendar';

import { inputText, numberValue } from './formValues';
import { GarageButton } from './GarageButton';
import { GarageChip } from './GarageChip';
import { GarageField } from './GarageField';
import { GarageModal } from './GarageModal';
import { garageStyles } from './garageStyles';
import { hoursText, intervalText } from './garageTexts';
import { useSave } from './useSave';

interface SettingsFormProps {
  motorcycleId: string;
  snapshot: GarageProjection;
  electric?: boolean;
  onClose: () => void;
}

const ENGINES: readonly [EngineType, string][] = [
  ['2T', '2Т · двухтактный'],
  ['4T', '4Т · четырёхтактный'],
];
const FUEL_SYSTEMS: readonly [GarageSettings['fuelSystem'], string][] = [
  ['carburetor', 'Карбюратор'],
  ['injection', 'Инжектор'],
  [null, 'Не знаю'],
];
const OLDEST_YEAR = 1885;

function yearValue(text: string): number | null {
  if (!text.trim()) return null;
  const year = Number(text.trim());
  const newest = new Date(wallTime()).getFullYear() + 1;
  if (!Number.isInteger(year) || year < OLDEST_YEAR || year > newest) {
    throw new Error('Проверьте год выпуска.');
  }
  return year;
}

function warningValues(hours: string, days: string) {
  const warningHours = numberValue(hours, 'Предупреждать за моточасы');
  const warningDays = numberValue(days, 'Предупреждать за дни');
  if (warningHours > 1000 || warningDays > 365 || !Number.isInteger(warningDays)) {
    throw new Error('Предупреждение: до 1000 мч и до 365 целых дней.');
  }
  return { warningHours, warningDays };
}

/** What the motorcycle is, which maintenance plan it follows, and when to remind. */
export function SettingsForm({
  motorcycleId,
  snapshot,
  electric = false,
  onClose,
}: SettingsFormProps) {
  const { busy, save } = useSave(motorcycleId, onClose);
  const { hasTemplate, settings: stored, hours } = snapshot;
  const [settings, setSettings] = useState(stored);
  const [year, setYear] = useState(inputText(stored.year));
  const [warningHours, setWarningHours] = useState(inputText(stored.warningHours));
  const [warningDays, setWarningDays] = useState(inputText(stored.warningDays));
  const [startsNow, setStartsNow] = useState(false);

  const { engineType, notificationsEnabled } = settings;
  const isNewEngine = engineType !== stored.engineType;
  const newPlan = !electric && engineType && (!hasTemplate || isNewEngine) ? engineType : null;

  const build = async (): Promise<GarageEventInput[]> => {
    const checked: GarageSettings = {
      ...settings,
      ...(electric && { engineType: null, fuelSystem: null }),
      year: yearValue(year),
      ...warningValues(warningHours, warningDays),
    };
    if (!electric && !engineType) throw new Error('Выберите 2Т или 4Т для общего регламента.');
    if (notificationsEnabled && !stored.notificationsEnabled) {
      if (!(await requestGarageNotificationPermission())) {
        throw new Error(
          'Разрешите уведомления в настройках телефона или сохраните с выключенными напоминаниями.',
        );
      }
    }
    const inputs: GarageEventInput[] = [{ kind: 'settings', payload: checked }];
    if (newPlan) {
      const baseline =
        startsNow && !hasTemplate
          ? { baselineHours: hours.value, baselineDate: localToday() }
          : { baselineHours: null, baselineDate: null };
      inputs.push({ kind: 'template', payload: { engineType: newPlan, ...baseline } });
    }
    return inputs;
  };

  return (
    <GarageModal title="Настройка мотоцикла" busy={busy} onClose={onClose}>
      {electric ? null : <CatalogUpdateNotice kind="maintenance" />}
      <GarageField
        numeric
        label="Год выпуска (необязательно)"
        placeholder="2024"
        value={year}
        onChangeText={setYear}
      />
      {electric ? (
        <Text style={TYPE.body}>
          Электро · добавляйте свои работы и интервалы по инструкции к мотоциклу.
        </Text>
      ) : (
        <>
          <View accessibilityRole="radiogroup" style={sheet.group}>
            <Text style={TYPE.caption}>Двигатель</Text>
            <View style={garageStyles.row}>
              {ENGINES.map(([value, label]) => (
                <GarageChip
                  key={value}
                  title={label}
                  selected={engineType === value}
                  onPress={() => setSettings({ ...settings, engineType: value })}
                />
              ))}
            </View>
          </View>
          <View accessibilityRole="radiogroup" style={sheet.group}>
            <Text style={TYPE.caption}>Подача топлива</Text>
            <View style={garageStyles.row}>
              {FUEL_SYSTEMS.map(([value, label]) => (
                <GarageChip
                  key={label}
                  title={label}
                  selected={settings.fuelSystem === value}
                  onPress={() => setSettings({ ...settings, fuelSystem: value })}
                />
              ))}
            </View>
          </View>
          <Text style={TYPE.caption}>
            Общий регламент обслуживания зависит от 2Т/4Т. Интервалы можно изменить под свой
            мотоцикл и условия езды. Карбюратор и инжектор пока не меняют интервалы.
          </Text>
          {hasTemplate && isNewEngine ? (
            <Text style={TYPE.body}>
              При смене двигателя неподходящие работы отключатся. История, собственные работы и
              изменённые интервалы сохранятся.
            </Text>
          ) : null}
          {newPlan ? <PlanPreview engineType={newPlan} /> : null}
        </>
      )}
      <SwitchRow
        title="Напоминать об обслуживании"
        value={notificationsEnabled}
        onChange={(value) => setSettings({ ...settings, notificationsEnabled: value })}
      />
      <GarageField
        numeric
        label="Предупреждать за, мч"
        value={warningHours}
        onChangeText={setWarningHours}
      />
      <GarageField
        numeric
        label="Предупреждать за, дней"
        value={warningDays}
        onChangeText={setWarningDays}
      />
      <Text style={TYPE.caption}>
        Без записей ТО отсчёт идёт от 0 мч, календарные сроки — от даты добавления работы. После
        обслуживания — от его моточасов и даты. Текущие моточасы можно сверить со счётчиком.
      </Text>
      {!electric && !hasTemplate && hours.value !== null ? (
        <View style={sheet.panel}>
          <SwitchRow
            title={`Начать отсчёт от ${hoursText(hours.value)} мч и сегодня`}
            detail="Только если мотоцикл новый или все работы действительно выполнены. Без этого выбора план начнётся от 0 мч и даты добавления."
            accessibilityLabel="Начать регламент от текущего показания"
            value={startsNow}
            onChange={setStartsNow}
          />
        </View>
      ) : null}
      <GarageButton
        title={
          busy
            ? 'Сохранение…'
            : electric || hasTemplate
              ? 'Сохранить настройки'
              : 'Добавить регламент'
        }
        busy={busy}
        onPress={() => void save(build)}
      />
    </GarageModal>
  );
}

function PlanPreview({ engineType }: { engineType: EngineType }) {
  const tasks = useCatalogs(() => getMaintenanceTemplate(engineType))?.tasks ?? [];
  return (
    <View style={sheet.panel}>
      <Text style={TYPE.title}>В шаблоне {tasks.length} работ</Text>
      {tasks.map((task) => (
        <Text key={task.id} style={TYPE.body}>
          {task.title} · {intervalText(task)}
        </Text>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  group: { gap: SPACE.xs },
  panel: {
    gap: SPACE.s,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.background,
  },
});
