import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { EventCalendar } from '@/components/ui/EventCalendar';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import type { AccountIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import type { AttendanceRecord } from '@/lib/events/attendance';
import { itemOnDay } from '@/lib/events/discovery';
import type { DiscoveryItem } from '@/lib/events/discoveryItem';
import { calendarCountOnDay, PLAN_SCOPES, selectPlans, type PlanScope } from '@/lib/events/plans';
import { localDate } from '@/lib/time/calendar';
import { useNow } from '@/lib/time/useNow';

import { DiscoveryCard } from './DiscoveryCard';

interface PlansCalendarProps {
  /** All that there is, whatever the feed shows. */
  items: readonly DiscoveryItem[];
  attendance: AttendanceRecord;
  identity: AccountIdentity;
  loading: boolean;
  error: string;
  onRetry: () => void;
  onClose: () => void;
}

/** The races and outings that the rider goes to, has saved or organises, by day. */
export function PlansCalendar(props: PlansCalendarProps) {
  const { identity, onClose } = props;
  const today = localDate(useNow('day'));
  return (
    <FilterSheet title="Мои планы" onClose={onClose}>
      {identity ? (
        <Plans key={today} today={today} {...props} />
      ) : identity === null ? (
        <>
          <Text style={ui.hint}>Войдите, чтобы видеть свои планы.</Text>
          <Button
            title="Войти"
            onPress={() => {
              onClose();
              router.push('/(auth)/login');
            }}
          />
        </>
      ) : (
        <Text style={ui.hint}>Проверяем аккаунт…</Text>
      )}
    </FilterSheet>
  );
}

function dayLabel(day: string): string {
  const date = new Date(`${day}T12:00:00`);
  return date.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
}

function emptyText({ loading, error }: PlansCalendarProps): string {
  if (loading) return 'Загружаем планы…';
  if (error) return 'Не все планы удалось проверить. Обновите данные.';
  return 'На этот день планов нет. Отметьте «Поеду» или сохраните событие в ленте.';
}

function Plans({ today, ...props }: PlansCalendarProps & { today: string }) {
  const { items, attendance, identity, error, onRetry, onClose } = props;
  const [scope, setScope] = useState<PlanScope>('all');
  const [day, setDay] = useState(today);
  /** Each jump shows its month, also one that the rider has leafed away from. */
  const [jumps, setJumps] = useState(0);
  const jumpTo = (next: string) => {
    setDay(next);
    setJumps(jumps + 1);
  };
  const plans = selectPlans(items, attendance, identity, scope);
  const next = plans.find((plan) => plan.endDay >= today && !plan.cancelled);
  const ofDay = plans.filter((plan) => itemOnDay(plan, day));
  return (
    <>
      <View accessibilityRole="radiogroup" accessibilityLabel="Какие планы" style={ui.wrap}>
        {(Object.keys(PLAN_SCOPES) as PlanScope[]).map((key) => (
          <Choice
            key={key}
            label={PLAN_SCOPES[key]}
            selected={key === scope}
            onPress={() => setScope(key)}
          />
        ))}
      </View>
      {next ? (
        <Action
          title="Ближайший план →"
          onPress={() => jumpTo(next.day < today ? today : next.day)}
        />
      ) : null}
      <EventCalendar
        key={jumps}
        value={day}
        countDay={(date) => calendarCountOnDay(plans, date)}
        onChange={setDay}
      />
      <View style={sheet.day}>
        <Text accessibilityRole="header" style={sheet.title}>
          {dayLabel(day)}
        </Text>
        <Action title="Сегодня" onPress={() => jumpTo(today)} />
      </View>
      {error ? (
        <Tap onPress={onRetry}>
          <ErrorText text={`${error} Повторить`} />
        </Tap>
      ) : null}
      {ofDay.map((plan) => (
        <View key={plan.key} style={sheet.plan}>
          <DiscoveryCard item={plan} attendance={attendance[plan.key]} onOpen={onClose} />
        </View>
      ))}
      {ofDay.length === 0 ? <Text style={ui.hint}>{emptyText(props)}</Text> : null}
      <Text style={ui.hint}>
        Точки отмечают дни ваших событий, включая многодневные. Даты — по местному времени события.
      </Text>
    </>
  );
}

const sheet = StyleSheet.create({
  day: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  title: { ...TYPE.section, flex: 1 },
  // Cards have the colour of the sheet that they lie on.
  plan: { borderWidth: 1, borderColor: COLORS.border, borderRadius: RADIUS.card + 1 },
});
