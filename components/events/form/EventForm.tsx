import { useRef, useState } from 'react';
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { EventAccount } from '@/components/events/EventAccount';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { KeyboardDoneBar, KeyboardForm, type KeyboardFormHandle } from '@/components/ui/keyboard';
import { Tap } from '@/components/ui/Tap';
import { PAGE, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { EventInput } from '@/lib/events/event';

import { CompanySection } from './CompanySection';
import { FormField } from './FormField';
import { FormProblems } from './FormProblems';
import { PlaceSection } from './PlaceSection';
import { ridingSummary, RidingSection } from './RidingSection';
import { TimeSection } from './TimeSection';
import { useEventForm, type EventFormOptions, type EventFormState } from './useEventForm';

const HEADINGS = {
  create: ['СОБЕРИТЕ КОМПАНИЮ', 'Поехали вместе'],
  edit: ['РЕДАКТИРОВАНИЕ', 'Изменить выезд'],
  restore: ['ВЫЕЗД ОТМЕНЁН', 'Восстановить выезд'],
  locked: ['РЕДАКТИРОВАНИЕ', 'Изменить выезд'],
} as const;

type SectionName = 'time' | 'place' | 'riding' | 'description';

function sectionOf(field: keyof EventInput, isNew: boolean): SectionName {
  if (['title', 'starts_at', 'timezone', 'duration_minutes'].includes(field)) return 'time';
  if (['region', 'public_lat', 'meeting_area'].includes(field)) return 'place';
  return field === 'description' && isNew ? 'description' : 'riding';
}

const ALWAYS_SHOWN = ['title', 'starts_at', 'duration_minutes', 'region', 'public_lat'];

interface EventFormProps extends Omit<EventFormOptions, 'accountId' | 'reveal'> {
  /** For whom the invitee was chosen: another rider has nobody preselected. */
  invitationOwner?: string;
}

/** Publishes an outing, or changes, restores, cancels and deletes the rider's own event. */
export function EventForm({ initialInvitee, invitationOwner, ...options }: EventFormProps) {
  return (
    <EventAccount waiting="Загружаем форму…">
      {(accountId) => {
        const isForThem = invitationOwner === accountId && initialInvitee?.id !== accountId;
        const invitee = isForThem ? initialInvitee : undefined;
        return (
          <AuthorizedEventForm
            key={`${accountId}:${invitee?.id}`}
            accountId={accountId}
            initialInvitee={invitee}
            {...options}
          />
        );
      }}
    </EventAccount>
  );
}

function AuthorizedEventForm(options: Omit<EventFormOptions, 'reveal'>) {
  const { bottom } = useSafeAreaInsets();
  const page = useRef<KeyboardFormHandle>(null);
  const positions = useRef<Partial<Record<SectionName, number>>>({});
  const [isExtraOpen, setIsExtraOpen] = useState(false);
  const form = useEventForm({
    ...options,
    reveal: (fields) => {
      if (!fields.every((field) => ALWAYS_SHOWN.includes(field))) setIsExtraOpen(true);
      requestAnimationFrame(() => {
        const top = positions.current[sectionOf(fields[0], !options.event)] ?? 0;
        page.current?.scrollTo(Math.max(0, top - SPACE.m));
      });
    },
  });
  if (!form.isLoaded) return <ActivityIndicator color={COLORS.accent} style={sheet.loading} />;

  const { mode, event } = form;
  const section = (name: SectionName, title: string, content: ReactNode) => (
    <View
      onLayout={({ nativeEvent }) => {
        positions.current[name] = nativeEvent.layout.y;
      }}
    >
      <Card>
        {title ? (
          <Text accessibilityRole="header" style={TYPE.section}>
            {title}
          </Text>
        ) : null}
        {content}
      </Card>
    </View>
  );
  const riding = <RidingSection form={form} />;
  return (
    <>
      <KeyboardForm
        ref={page}
        bottomOffset={96}
        style={sheet.page}
        contentContainerStyle={[sheet.content, { paddingBottom: bottom + SPACE.xl }]}
      >
        <Heading form={form} />
        {section('time', 'Когда едем', <TimeSection form={form} />)}
        {section('place', 'Где катаемся', <PlaceSection form={form} />)}
        <Card>
          <Text accessibilityRole="header" style={TYPE.section}>
            Кто может присоединиться
          </Text>
          <CompanySection
            form={form}
            initialClub={options.initialClub}
            startsOpen={!!options.initialInvitee || !!options.initialClub}
          />
        </Card>
        {event
          ? section(
              'riding',
              '',
              <>
                <ExtraHead
                  form={form}
                  isOpen={isExtraOpen}
                  onPress={() => setIsExtraOpen(!isExtraOpen)}
                />
                {isExtraOpen && mode !== 'locked' ? riding : null}
              </>,
            )
          : section('riding', 'Как катаемся', riding)}
        {event
          ? null
          : section(
              'description',
              '',
              <FormField
                form={form}
                name="description"
                label="Подробности · необязательно"
                hint="Как едем и что взять с собой."
                maxLength={5000}
                multiline
              />,
            )}
        <FormProblems form={form} />
        <FormActions form={form} />
      </KeyboardForm>
      <KeyboardDoneBar />
    </>
  );
}

function Heading({ form: { mode, event } }: { form: EventFormState }) {
  const [overline, title] = HEADINGS[mode];
  const lockedHint =
    event?.status === 'cancelled'
      ? 'Выезд отменён. Его можно удалить, но нельзя изменить или восстановить.'
      : 'День выезда уже прошёл. Отмена и удаление доступны ниже.';
  return (
    <View style={sheet.heading}>
      <Text style={sheet.overline}>{overline}</Text>
      <Text accessibilityRole="header" style={TYPE.screen}>
        {title}
      </Text>
      <Text style={sheet.hint}>
        {mode === 'restore'
          ? 'Проверьте даты и условия. Участники и чат сохранятся; участники получат уведомление.'
          : 'Когда, где и как катаемся — всё, что нужно вашей компании.'}
      </Text>
      {mode === 'locked' ? <Text style={sheet.locked}>{lockedHint}</Text> : null}
    </View>
  );
}

interface ExtraHeadProps {
  form: EventFormState;
  isOpen: boolean;
  onPress: () => void;
}

function ExtraHead({ form, isOpen, onPress }: ExtraHeadProps) {
  return (
    <Tap
      accessibilityLabel="Дополнительно"
      accessibilityState={{ expanded: isOpen }}
      aria-expanded={isOpen}
      disabled={form.disabled}
      onPress={onPress}
      style={sheet.extra}
    >
      <View style={sheet.extraTexts}>
        <Text style={TYPE.section}>Дополнительно</Text>
        <Text style={TYPE.caption}>{ridingSummary(form)}</Text>
      </View>
      <Text style={sheet.link}>{isOpen ? 'Скрыть' : 'Добавить'}</Text>
    </Tap>
  );
}

function FormActions({ form }: { form: EventFormState }) {
  const { mode, busy, event, manage } = form;
  const publish = busy ? 'Публикуем…' : 'Опубликовать выезд';
  const title = { create: publish, restore: 'Восстановить выезд' }[mode as 'create' | 'restore'];
  return (
    <View style={sheet.actions}>
      <Button
        title={title ?? 'Сохранить изменения'}
        busy={busy}
        disabled={form.disabled}
        onPress={() => void form.submit()}
      />
      {event ? (
        <>
          {mode === 'restore' ? null : (
            <Button
              kind="secondary"
              title="Отменить выезд"
              disabled={busy || event.status === 'cancelled'}
              onPress={() => manage('cancel')}
            />
          )}
          <Button
            kind="danger"
            title="Удалить выезд"
            disabled={busy}
            onPress={() => manage('delete')}
          />
        </>
      ) : (
        <>
          <Text style={sheet.after}>После публикации нажмите «Поеду», если тоже участвуете.</Text>
          <View style={sheet.clear}>
            <Action title="Очистить черновик" disabled={busy} onPress={form.clear} />
          </View>
        </>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  loading: { flex: 1, backgroundColor: COLORS.background },
  page: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, paddingTop: SPACE.l, gap: SPACE.m },
  heading: { gap: SPACE.xs, paddingBottom: SPACE.xs },
  overline: { ...TYPE.caption, color: COLORS.accent, fontWeight: '600', letterSpacing: 0.8 },
  hint: { ...TYPE.body, color: COLORS.textSecondary },
  locked: {
    ...TYPE.body,
    marginTop: SPACE.s,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  extra: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  extraTexts: { flex: 1, gap: 2 },
  link: { ...TYPE.strong, color: COLORS.accent },
  actions: { gap: SPACE.m },
  after: { ...TYPE.caption, textAlign: 'center' },
  clear: { alignItems: 'center' },
});
