/*
 * Draws the second onboarding step: riding disciplines, experience and an optional motorcycle. It
 * keeps no state of its own; each choice is read from the onboarding object and each press calls
 * back into it. Disciplines behave as checkboxes and experience as a radio group, and the
 * motorcycle fields are mounted only while their checkbox is on. The last button hands over to the
 * parent, which starts the save.
 */
import { StyleSheet, Text, View } from 'react-native';

import { MotorcycleFields } from '@/components/garage/MotorcycleFields';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import type { Discipline, Experience } from '@/lib/profile/riderLabels';
import { COLORS } from '@/lib/config/palette';

import { form } from './formStyles';
import type { Onboarding } from './useOnboarding';

/**
 * The order here is the order on screen. Each value is looked up in the list of chosen
 * disciplines, so both chips can be checked at once, and it also serves as the React key, so
 * values must stay distinct.
 */
const DISCIPLINES: readonly { value: Discipline; label: string }[] = [
  { value: 'enduro', label: 'Эндуро' },
  { value: 'mx', label: 'Мотокросс' },
];

/**
 * One of these is chosen at a time, because the hook holds a single experience value. A screen
 * reader gets label and text as one phrase, for example "Катаюсь уверенно. Есть опыт, готов к
 * новым маршрутам", so the label should not end with a full stop of its own.
 */
const EXPERIENCE: readonly { value: Experience; label: string; text: string }[] = [
  {
    value: 'beginner',
    label: 'Начинаю кататься',
    text: 'Осваиваюсь и хочу ехать без спешки',
  },
  {
    value: 'intermediate',
    label: 'Катаюсь уверенно',
    text: 'Есть опыт, готов к новым маршрутам',
  },
  {
    value: 'advanced',
    label: 'Опытный райдер',
    text: 'Сложные участки и высокий темп мне знакомы',
  },
];

/** The second step: what the rider rides, how well, and on what. */
export function OnboardingRiding({
  onboarding,
  onFinish,
}: {
  onboarding: Onboarding;
  /**
   * Called on the press of the last button, with no checks made here; a refused or failed finish
   * comes back through the errors and message in the onboarding object.
   */
  onFinish: () => void;
}) {
  // While saving is true the back link, the chips, the rows and the motorcycle fields are all
  // disabled, so the answers on screen cannot drift from those being saved. A new input in this
  // step needs the same flag.
  const { saving, errors, message, addsMotorcycle } = onboarding;
  return (
    <>
      <Tap
        accessibilityLabel="Назад к имени и городу"
        disabled={saving}
        onPress={onboarding.back}
        style={sheet.back}
      >
        <Icon name="back" size={20} color={COLORS.accent} />
        <Text style={sheet.backText}>Имя и город</Text>
      </Tap>
      <Text accessibilityRole="header" style={form.title}>
        Ваша компания для катания
      </Text>
      <Text style={form.text}>Эти настройки можно изменить в профиле в любое время.</Text>

      <View style={sheet.group}>
        <Text style={form.label}>Что вам ближе</Text>
        <View style={sheet.chips}>
          {DISCIPLINES.map(({ value, label }) => (
            <Chip
              key={value}
              label={label}
              checked={onboarding.disciplines.includes(value)}
              disabled={saving}
              onPress={() => onboarding.toggleDiscipline(value)}
            />
          ))}
        </View>
        <ErrorText text={errors.disciplines} />
      </View>

      <View accessibilityRole="radiogroup" style={sheet.group}>
        <Text style={form.label}>Ваш опыт</Text>
        {EXPERIENCE.map(({ value, label, text }) => {
          // Compared with the single stored value, so at most one row is chosen; if the stored
          // value matches none of the three, no row is marked. The result drives the accessibility
          // state, the border and the check icon together.
          const chosen = onboarding.experience === value;
          return (
            <Tap
              key={value}
              accessibilityRole="radio"
              accessibilityLabel={`${label}. ${text}`}
              accessibilityState={{ checked: chosen }}
              aria-checked={chosen}
              disabled={saving}
              onPress={() => onboarding.setExperience(value)}
              style={[sheet.row, chosen && sheet.chosen]}
            >
              <View style={sheet.rowTexts}>
                <Text style={TYPE.title}>{label}</Text>
                <Text style={TYPE.caption}>{text}</Text>
              </View>
              {chosen ? <Icon name="check" color={COLORS.accent} /> : null}
            </Tap>
          );
        })}
      </View>

      <View style={sheet.group}>
        <Tap
          accessibilityRole="checkbox"
          accessibilityLabel="Добавить мотоцикл"
          accessibilityState={{ checked: addsMotorcycle }}
          aria-checked={addsMotorcycle}
          disabled={saving}
          onPress={onboarding.toggleMotorcycle}
          style={sheet.row}
        >
          <View style={sheet.rowTexts}>
            <Text style={TYPE.title}>Добавить мотоцикл</Text>
            <Text style={TYPE.caption}>Необязательно — можно позже в гараже</Text>
          </View>
          <Text style={sheet.mark}>{addsMotorcycle ? '−' : '+'}</Text>
        </Tap>
        {addsMotorcycle ? (
          <MotorcycleFields
            value={onboarding.motorcycle}
            errors={onboarding.motorcycleErrors}
            disabled={saving}
            onChange={onboarding.changeMotorcycle}
          />
        ) : null}
      </View>

      <ErrorText urgent text={message} />
      <Button
        title={saving ? 'Сохраняем профиль…' : 'Начать кататься'}
        busy={saving}
        onPress={onFinish}
      />
    </>
  );
}

/**
 * A checkbox drawn as a tile. It does not flip itself on a press: it only calls onPress and waits
 * for a new checked value from the parent. The state is given to assistive technology as well as
 * shown by the border and icon, so it does not depend on colour alone.
 */
function Chip({
  label,
  checked,
  disabled,
  onPress,
}: {
  label: string;
  checked: boolean;
  disabled: boolean;
  onPress: () => void;
}) {
  return (
    <Tap
      accessibilityRole="checkbox"
      accessibilityLabel={label}
      accessibilityState={{ checked }}
      aria-checked={checked}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.row, sheet.chip, checked && sheet.chosen]}
    >
      <Text style={TYPE.title}>{label}</Text>
      {checked ? <Icon name="check" size={20} color={COLORS.accent} /> : null}
    </Tap>
  );
}

/**
 * Each row carries a border from the start, in the same colour as its background. Choosing it
 * changes only the border colour, so nothing shifts by a pixel; for that to work the chosen style
 * must come after row in the style array. The chips have flex 1 and share their line equally.
 */
const sheet = StyleSheet.create({
  back: {
    alignSelf: 'flex-start',
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
  },
  backText: { ...TYPE.title, color: COLORS.accent },
  group: { gap: SPACE.m },
  chips: { flexDirection: 'row', gap: SPACE.m },
  chip: { flex: 1, justifyContent: 'space-between' },
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  chosen: { borderColor: COLORS.accent },
  rowTexts: { flex: 1, gap: 2 },
  mark: { ...TYPE.section, color: COLORS.textSecondary },
});
