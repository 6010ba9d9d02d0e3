/*
 * Presents the rider's own ride search as a sheet: place, audience and comment, with one main
 * button whose meaning follows the form's state. The form object, created once per account, owns
 * the data and all requests; the components subscribe to its store and send edits and actions
 * back. Only the sheet's visibility and the open picker or comment field are local state. Closing
 * happens in two steps: the sheet hides first, and its dismissal then leaves the screen.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { backOr } from '@/components/header/safeBack';
import { AccountGate } from '@/components/ui/AccountGate';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { Notice } from '@/components/ui/Notice';
import { Sheet } from '@/components/ui/Sheet';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { ACCENT_TINT, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { activeRideSearch, type RideSearchInput } from '@/lib/social/rideSearches';
import {
  createRideSearchForm,
  nextStep,
  type RideSearchForm,
  type RideSearchFormState,
} from '@/lib/social/rideSearchForm';

import { RideSearchPlacePicker } from './RideSearchPlacePicker';

/**
 * Keyed by what nextStep returns, so a new step needs a title here and, unless the form's run
 * accepts it, a branch in goOn.
 */
const STEPS = {
  repeat: 'Повторить',
  reload: 'Повторить загрузку',
  leave: 'Вернуться на карту',
  edit: 'Сохранить изменения',
  start: 'Начать поиск на 2 часа',
};

/**
 * The keys double as the audience values written into the form, and their order is the order of
 * the radio buttons.
 */
const AUDIENCES = { everyone: 'Все райдеры', friends: 'Друзья' };

/** The rider's own search for company, over the map. */
export function RideSearchScreen() {
  // The key gives another account a new sheet and with it a new form, so no draft passes from one
  // owner to the next.
  return (
    <AccountGate title="Найти компанию" headerShown={false}>
      {(ownerId) => <RideSearchSheet key={ownerId} ownerId={ownerId} />}
    </AccountGate>
  );
}

function RideSearchSheet({ ownerId }: { ownerId: string }) {
  // The lazy initializer matters: calling the factory on each render would build a form every time
  // and throw it away.
  const [form] = useState(() => createRideSearchForm(ownerId));
  const state = useStore(form.store);
  const [isOpen, setIsOpen] = useState(true);
  // The effect returns whatever start returns, so React runs that as the cleanup on unmount.
  useEffect(() => form.start(), [form]);

  const { own, loaded, busy, error } = state;
  // Judged against the time held in the store, so title, subtitle, hint and the extend and stop
  // buttons all switch in the same render.
  const isActive = activeRideSearch(own, state.now);
  const step = nextStep(state);
  // Doesn't navigate by itself: backOr is called from onDismiss, so the sheet isn't torn away with
  // the screen.
  const close = () => setIsOpen(false);
  const goOn = () => {
    // The first three steps have handlers of their own; whatever remains is handed to run as the
    // name of the action.
    if (step === 'leave') close();
    else if (step === 'reload') void form.load();
    else if (step === 'repeat') void form.repeat();
    else void form.run(step);
  };
  // The main button has two rules: before loading succeeds it works only when there is an error to
  // act on, and afterwards only when a point is set. The separate check action appears for an
  // error on a loaded form, but not while a result is unconfirmed.
  return (
    <Sheet
      visible={isOpen}
      title={isActive ? 'Ищу компанию' : 'Найти компанию'}
      subtitle={
        own && isActive
          ? `До ${clockTime(own.expires_at)} · поиск активен`
          : 'Покажите райдерам, где хотите кататься'
      }
      closeLabel="Закрыть панель"
      backdropLabel="Закрыть поиск компании"
      avoidKeyboard
      onClose={close}
      onDismiss={() => backOr('/(tabs)/map')}
      footer={
        <View style={sheet.footer}>
          <Text style={[TYPE.caption, sheet.hint]}>
            {isActive
              ? 'Поиск продолжится после закрытия приложения.'
              : 'Метка видна 2 часа. Ваше перемещение не передаётся.'}
          </Text>
          <Button
            // A press that began under another title does nothing.
            key={step}
            title={STEPS[step]}
            busy={busy}
            disabled={loaded ? !state.point : !error}
            onPress={goOn}
          />
        </View>
      }
    >
      {loaded ? (
        <SearchFields form={form} state={state} isActive={isActive} />
      ) : error ? null : (
        <ActivityIndicator color={COLORS.accent} style={sheet.loading} />
      )}
      {state.notice ? <Notice text={state.notice} /> : null}
      {error ? (
        <View style={sheet.problem}>
          <ErrorText text={error} />
          {loaded && !state.unconfirmed ? (
            <Action title="Повторить проверку" onPress={() => void form.load()} />
          ) : null}
        </View>
      ) : null}
    </Sheet>
  );
}

/**
 * Shows the time in the device's own zone with two digits each, so five past nine in the morning
 * reads 09:05.
 */
function clockTime(time: string): string {
  return new Date(time).toLocaleTimeString('ru-RU', { hour: '2-digit', minute: '2-digit' });
}

interface SearchFieldsProps {
  form: RideSearchForm;
  state: RideSearchFormState;
  isActive: boolean;
}

function SearchFields({ form, state, isActive }: SearchFieldsProps) {
  const { point, audience, comment } = state;
  const [isPicking, setIsPicking] = useState(false);
  // Opens the field before there is any text. It is set on focus as well, because a comment that
  // was already there would otherwise take the field away the moment its last character is
  // deleted.
  const [isCommenting, setIsCommenting] = useState(false);
  // An unconfirmed result locks the fields just as a running request does, so the form can't be
  // changed from here while the outcome is open. The main button in the footer isn't bound by this
  // lock.
  const isLocked = state.busy || state.unconfirmed;
  return (
    <>
      <PlaceRow
        state={state}
        disabled={isLocked}
        onPress={() => {
          // The form is told on opening, not on confirmation, so it hears of the touch even if the
          // rider closes the picker without choosing.
          form.touchPlace();
          setIsPicking(true);
        }}
      />
      <Text style={ui.label}>Кто увидит поиск</Text>
      <View accessibilityRole="radiogroup" accessibilityLabel="Кто увидит поиск" style={sheet.row}>
        {(Object.keys(AUDIENCES) as RideSearchInput['audience'][]).map((key) => (
          <AudienceButton
            key={key}
            title={AUDIENCES[key]}
            selected={audience === key}
            disabled={isLocked}
            onPress={() => form.edit({ audience: key })}
          />
        ))}
      </View>
      {isCommenting || comment ? (
        <TextField
          label="Комментарий · необязательно"
          accessibilityLabel="Комментарий к поиску"
          placeholder="Например: спокойный темп, до вечера"
          multiline
          maxLength={500}
          editable={!isLocked}
          value={comment}
          onFocus={() => setIsCommenting(true)}
          onChangeText={(text) => form.edit({ comment: text })}
        />
      ) : (
        <Action
          title="Добавить комментарий"
          disabled={isLocked}
          onPress={() => setIsCommenting(true)}
        />
      )}
      {isActive ? (
        <View style={sheet.row}>
          <Button
            title="Продлить на 2 часа"
            kind="secondary"
            disabled={isLocked}
            onPress={() => void form.run('extend')}
            style={sheet.half}
          />
          <Button
            title="Завершить поиск"
            kind="danger"
            disabled={isLocked}
            onPress={() => void form.run('stop')}
            style={sheet.half}
          />
        </View>
      ) : null}
      {isPicking ? (
        <RideSearchPlacePicker
          initial={point}
          onClose={() => setIsPicking(false)}
          onConfirm={(picked) => {
            setIsPicking(false);
            // Only a confirmed point reaches the form; closing the picker leaves the earlier one.
            // As the picker mounts anew each time, it starts from the point stored here.
            form.edit({ point: picked });
          }}
        />
      ) : null}
    </>
  );
}

interface PlaceRowProps {
  state: RideSearchFormState;
  disabled: boolean;
  onPress: () => void;
}

/**
 * A known point outranks a running location search: the row then says that a place is chosen and
 * shows the arrow, not the spinner.
 */
function PlaceRow({ state: { point, locating }, disabled, onPress }: PlaceRowProps) {
  const title = locating ? 'Определяем вашу позицию…' : 'Где кататься?';
  return (
    <Tap
      accessibilityLabel="Выбрать место катания"
      disabled={disabled}
      onPress={onPress}
      style={ui.locationButton}
    >
      <Icon name="place" color={COLORS.accent} />
      <View style={sheet.half}>
        <Text style={TYPE.strong}>{point ? 'Место на карте выбрано' : title}</Text>
        <Text style={TYPE.caption}>
          {point ? 'Посмотреть или изменить' : 'Выбрать точку на карте'}
        </Text>
      </View>
      {locating && !point ? (
        <ActivityIndicator color={COLORS.accent} />
      ) : (
        <Icon name="chevron" color={COLORS.textSecondary} />
      )}
    </Tap>
  );
}

interface AudienceButtonProps {
  title: string;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * Selection is stated three ways, by border and tint, by the check mark and by the checked state
 * for screen readers, so it doesn't depend on colour alone.
 */
function AudienceButton({ title, selected, disabled, onPress }: AudienceButtonProps) {
  return (
    <Tap
      accessibilityRole="radio"
      accessibilityLabel={title}
      accessibilityState={{ checked: selected }}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.audience, selected && sheet.chosen]}
    >
      <Text style={[ui.choiceText, selected && ui.selectedText]}>{title}</Text>
      {selected ? <Icon name="check" size={18} color={COLORS.accent} /> : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  // As high as the fields that come: the sheet must not grow under a finger.
  loading: { height: 243 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  half: { flex: 1 },
  audience: {
    flex: 1,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.s,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  chosen: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  problem: { padding: SPACE.m, borderRadius: RADIUS.card, backgroundColor: COLORS.background },
  footer: { flex: 1, gap: SPACE.s },
  hint: { textAlign: 'center' },
});
