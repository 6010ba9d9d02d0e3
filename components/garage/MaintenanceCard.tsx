import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { ProgressBar } from '@/components/ui/ProgressBar';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MaintenanceItem, MaintenanceStatus } from '@/lib/garage/maintenanceItems';
import { maintenanceProgress } from '@/lib/garage/overview';

import { GarageButton } from './GarageButton';
import { hoursText, intervalText, maintenanceLabel } from './garageTexts';

interface MaintenanceCardProps {
  item: MaintenanceItem;
  /** Something is being saved. */
  busy: boolean;
  onService: () => void;
  onEdit: () => void;
}

const COLOR: Partial<Record<MaintenanceStatus, string>> = {
  overdue: COLORS.danger,
  due: COLORS.danger,
  soon: COLORS.warning,
};

function planText({ task, dueDate, dueHours }: MaintenanceItem): string {
  const due = dueDate ?? (dueHours === null ? null : `${hoursText(dueHours)} мч`);
  return [
    `Каждые ${intervalText(task)}`,
    task.customInterval ? 'ваш интервал' : null,
    due && `срок ${due}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** One task of the maintenance plan. */
export function MaintenanceCard({ item, busy, onService, onEdit }: MaintenanceCardProps) {
  const { task, status, lastService } = item;
  const color = COLOR[status];
  return (
    <Card style={!task.enabled && sheet.off}>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>{task.title}</Text>
        <Text style={[TYPE.strong, { color: color ?? COLORS.textSecondary }]}>
          {maintenanceLabel(item)}
        </Text>
        <Text style={TYPE.caption}>{planText(item)}</Text>
      </View>
      <Progress item={item} />
      {lastService ? (
        <Text style={TYPE.caption}>
          Последнее ТО: {lastService.date} · {hoursText(lastService.hours)} мч
        </Text>
      ) : null}
      <View style={sheet.actions}>
        {task.enabled ? (
          <GarageButton
            title="Обслужено"
            accessibilityLabel={`Обслужено: ${task.title}`}
            disabled={busy}
            style={[sheet.action, sheet.whole]}
            onPress={onService}
          />
        ) : null}
        <GarageButton
          title="Настроить работу"
          accessibilityLabel={`Настроить работу: ${task.title}`}
          secondary
          disabled={busy}
          style={sheet.action}
          onPress={onEdit}
        />
      </View>
    </Card>
  );
}

function Progress({ item }: { item: MaintenanceItem }) {
  const used = maintenanceProgress(item);
  if (used === null) {
    return item.status === 'unknown' ? (
      <Text style={TYPE.caption}>
        Укажите последнее ТО или ближайший срок в настройках работы. Для моточасов также нужен
        счётчик.
      </Text>
    ) : null;
  }
  const percent = Math.round(used * 100);
  return (
    <View style={sheet.texts}>
      <ProgressBar
        label={`${item.task.title}: израсходовано интервала`}
        progress={used}
        percent={percent}
        color={COLOR[item.status] ?? COLORS.success}
        height={6}
      />
      <Text style={TYPE.caption}>Израсходовано интервала: {percent}%</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  off: { opacity: OPACITY.pressed },
  texts: { gap: SPACE.xs },
  // Side by side, so that the plan stays short; a large text wraps inside its button.
  actions: { flexDirection: 'row', gap: SPACE.s },
  action: { flexGrow: 1, flexShrink: 1, paddingHorizontal: SPACE.s },
  whole: { flexShrink: 0 },
});
