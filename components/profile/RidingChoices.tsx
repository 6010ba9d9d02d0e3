/*
 * Offers experience, disciplines and pace as groups of choices in the profile form. The component
 * holds no state: the selection comes from form, and a press sends only the changed field through
 * onChange, so the parent has to merge it and pass the new form down. Group gives the three the
 * same label, hint and error.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { SPACE } from '@/components/ui/tokens';
import type { DraftFields } from '@/lib/profile/profileDraft';
import type { RiderForm, RiderFormErrors } from '@/lib/profile/riderForm';
import {
  DISCIPLINES,
  EXPERIENCE,
  type Discipline,
  type Experience,
} from '@/lib/profile/riderLabels';

/**
 * These labels are the saved values themselves, whereas experience and disciplines save a code.
 * Rewording one would make paces already saved under the old word count as the rider's own.
 */
const PACES = ['Спокойный', 'Средний', 'Быстрый'];

/**
 * Each error stands under the group of its own field.
 */
interface RidingChoicesProps {
  form: RiderForm;
  errors: RiderFormErrors;
  disabled: boolean;
  /**
   * Gets a part of the fields, so fields that aren't in it must be left as they are.
   */
  onChange: (fields: Partial<DraftFields>) => void;
}

/** How well, what and how fast the rider rides: it finds them company. */
export function RidingChoices({ form, errors, disabled, onChange }: RidingChoicesProps) {
  const { experience, disciplines, preferred_pace: pace } = form;
  // True for a saved pace that isn't among the three, such as '25 км/ч': no choice is selected
  // then, and the hint shows the value so that it doesn't vanish unseen. An empty pace gives
  // false. A press on a choice replaces the rider's own pace, while pressing the selected one
  // again sends '' and clears it. Experience can't be cleared that way, as it sends its code
  // again.
  const isOwnPace = !!pace && !PACES.includes(pace);
  return (
    <>
      <Group
        label="Опыт катания"
        hint="Поможет найти подходящую компанию."
        error={errors.experience}
      >
        {(Object.entries(EXPERIENCE) as [Experience, string][]).map(([code, label]) => (
          <Choice
            key={code}
            label={label}
            selected={experience === code}
            disabled={disabled}
            onPress={() => onChange({ experience: code })}
          />
        ))}
      </Group>
      <Group many label="Дисциплины" error={errors.disciplines}>
        {(Object.entries(DISCIPLINES) as [Discipline, string][]).map(([code, label]) => {
          // Decides what a press does. With A and B chosen, pressing B sends [A] and pressing C
          // sends [A, B, C]; the form's own array is never changed in place.
          const selected = disciplines.includes(code);
          return (
            <Choice
              key={code}
              many
              label={label}
              selected={selected}
              disabled={disabled}
              onPress={() =>
                onChange({
                  disciplines: selected
                    ? disciplines.filter((other) => other !== code)
                    : [...disciplines, code],
                })
              }
            />
          );
        })}
      </Group>
      <Group
        label="Комфортный темп"
        hint={isOwnPace ? `Сохранённый темп: ${pace}` : undefined}
        error={errors.preferred_pace}
      >
        {PACES.map((label) => (
          <Choice
            key={label}
            label={label}
            selected={pace === label}
            disabled={disabled}
            onPress={() => onChange({ preferred_pace: pace === label ? '' : label })}
          />
        ))}
      </Group>
    </>
  );
}

interface GroupProps {
  label: string;
  hint?: string;
  error?: string;
  /**
   * Set where several choices can be selected together.
   */
  many?: boolean;
  children: ReactNode;
}

/**
 * A group with many choices gets no radiogroup role, since that would announce that just one of
 * them can be selected.
 */
function Group({ label, hint, error, many = false, children }: GroupProps) {
  return (
    <View
      accessibilityRole={many ? undefined : 'radiogroup'}
      accessibilityLabel={label}
      style={{ gap: SPACE.s }}
    >
      <Text style={ui.label}>{label}</Text>
      {hint ? <Text style={ui.hint}>{hint}</Text> : null}
      <View style={ui.wrap}>{children}</View>
      <ErrorText small text={error} />
    </View>
  );
}
