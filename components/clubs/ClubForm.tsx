/*
 * Draws the fields of a club: name, place, description, discipline and the way to join. It keeps
 * no state of its own: each change builds a full copy of the value with one part replaced and
 * gives it to onChange, and the new text or choice shows once the parent passes it back. The
 * disabled flag locks all of the fields together.
 */
import { StyleSheet, Text, View } from 'react-native';

import { LocationField } from '@/components/search/LocationField';
import { Choice } from '@/components/ui/Choice';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { ACCENT_TINT, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import type { ClubInput } from '@/lib/clubs/clubInput';
import { COLORS } from '@/lib/config/palette';

/**
 * Here a club may be for both disciplines, a choice the filter sheet doesn't offer; there the
 * extra entry means any.
 */
const DISCIPLINES = [
  ['enduro', 'Эндуро'],
  ['mx', 'Мотокросс'],
  ['both', 'Обе'],
] as const;

/**
 * Each entry holds the stored value, the title and the explanation. The explanation is both shown
 * under the title and read out as the accessibility hint.
 */
const ADMISSIONS = [
  ['request', 'По заявке', 'Райдер находит клуб и отправляет заявку. Вы решаете, кого принять.'],
  ['invite', 'По приглашению', 'Вступить можно после приглашения владельца или администратора.'],
] as const;

interface ClubFormProps {
  /**
   * The current input; a club may have a city and no location.
   */
  value: ClubInput;
  /**
   * Receives the whole input, not just the changed field, so the caller can store it as it is.
   */
  onChange: (value: ClubInput) => void;
  disabled: boolean;
}

/** What a club says about itself. */
export function ClubForm({ value, onChange, disabled }: ClubFormProps) {
  // Picking a place writes location and city in one change, so the two can't disagree. A club with
  // a city but no location, say city 'Тверь' and location null, gets the caption asking to choose
  // on the map; after a pick the location is set and the caption goes. The counter under the
  // description shows its current length against the same 2000 that maxLength enforces.
  return (
    <>
      <TextField
        label="Название клуба"
        placeholder="Например, Лесная команда"
        maxLength={80}
        editable={!disabled}
        value={value.name}
        onChangeText={(name) => onChange({ ...value, name })}
      />
      <View style={sheet.group}>
        <LocationField
          label="Город клуба"
          description="Найдите населённый пункт на карте. В карточке будут город и регион; выбранная точка публична."
          value={value.location ?? null}
          city={value.city}
          disabled={disabled}
          onChange={(location) => onChange({ ...value, location, city: location.city })}
        />
        {value.city && !value.location ? (
          <Text style={TYPE.caption}>
            Город сохранён в старом формате. Выберите его на карте, чтобы клуб находился по городу и
            региону.
          </Text>
        ) : null}
      </View>
      <View style={sheet.group}>
        <Text style={TYPE.caption}>О клубе</Text>
        <TextField
          label="Описание клуба"
          labelHidden
          placeholder="Где катаетесь и кого ждёте в компанию"
          hint={`${value.description.length} / 2000 · необязательно`}
          maxLength={2000}
          multiline
          editable={!disabled}
          value={value.description}
          onChangeText={(description) => onChange({ ...value, description })}
        />
      </View>
      <View style={sheet.group}>
        <Text style={TYPE.caption}>Дисциплина</Text>
        <View accessibilityRole="radiogroup" accessibilityLabel="Дисциплина" style={sheet.choices}>
          {DISCIPLINES.map(([discipline, label]) => (
            <Choice
              key={discipline}
              label={label}
              selected={value.discipline === discipline}
              disabled={disabled}
              onPress={() => onChange({ ...value, discipline })}
            />
          ))}
        </View>
      </View>
      <View accessibilityRole="radiogroup" accessibilityLabel="Как вступить" style={sheet.group}>
        <Text style={TYPE.caption}>Как вступить</Text>
        {ADMISSIONS.map(([admission, title, text]) => {
          // Drives the spoken state, the dot and the colours alike, so they can't show different
          // choices.
          const isChosen = value.admission === admission;
          return (
            <Tap
              key={admission}
              accessibilityRole="radio"
              accessibilityLabel={title}
              accessibilityHint={text}
              accessibilityState={{ checked: isChosen }}
              aria-checked={isChosen}
              disabled={disabled}
              onPress={() => onChange({ ...value, admission })}
              style={[sheet.choiceCard, isChosen && sheet.selected]}
            >
              <Text style={[TYPE.title, isChosen && sheet.accent]}>{isChosen ? '●' : '○'}</Text>
              <View style={sheet.texts}>
                <Text style={TYPE.title}>{title}</Text>
                <Text style={[TYPE.caption, isChosen && sheet.readable]}>{text}</Text>
              </View>
            </Tap>
          );
        })}
      </View>
    </>
  );
}

/**
 * An unchosen card has a border too, in the colour of its own background. Choosing it changes only
 * colours, so the cards don't shift by the border's width.
 */
const sheet = StyleSheet.create({
  group: { gap: SPACE.s },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  choiceCard: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  accent: { color: COLORS.accent },
  texts: { flex: 1, gap: 2 },
  // Grey would be too faint on the tint.
  readable: { color: COLORS.text },
});
