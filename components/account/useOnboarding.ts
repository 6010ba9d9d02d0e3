/*
 * Holds the two-step form of a new rider: first name, start number and city, then disciplines,
 * experience and an optional motorcycle. What is entered goes through `usePageState` under keys
 * with one prefix, while the errors and the failure message are plain component state. `next`
 * checks the first step; `finish` checks both, saves everything in one call and then drops the
 * kept entries.
 */
import { useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import type { Profile } from '@/lib/signIn/authStore';
import { createOnboarding, onboardingError } from '@/lib/profile/onboarding';
import type { Discipline, Experience } from '@/lib/profile/riderLabels';
import { forgetPageState, usePageState } from '@/lib/platform/pageState';
import { needsRiderName, riderNameError, startNumberError } from '@/lib/account/riderIdentity';
import {
  emptyMotorcycleForm,
  validateMotorcycle,
  type MotorcycleForm,
  type MotorcycleFormErrors,
} from '@/lib/motorcycles/motorcycleForm';
import type { PickedPlace } from '@/lib/search/pickedPlace';

interface OnboardingErrors {
  name?: string;
  startNumber?: string;
  location?: string;
  disciplines?: string;
}

/** What a new rider has entered; it stays through both steps and after a failure. */
export function useOnboarding(profile: Profile) {
  // The profile id in the prefix keeps the entries of two accounts apart. The same prefix goes to
  // `forgetPageState` after saving, so a new key must begin with it too.
  const kept = `onboarding-v1:${profile.id}:`;
  const [step, setStep] = usePageState<'basics' | 'riding'>(`${kept}step`, 'basics');
  const [name, setName] = usePageState(
    `${kept}name`,
    needsRiderName(profile.name) ? '' : (profile.name ?? ''),
  );
  const [startNumber, setStartNumber] = usePageState(`${kept}number`, profile.start_number ?? '');
  const [place, setPlace] = usePageState<PickedPlace | null>(`${kept}place`, null);
  const [disciplines, setDisciplines] = usePageState<Discipline[]>(`${kept}disciplines`, [
    'enduro',
  ]);
  const [experience, setExperience] = usePageState<Experience>(`${kept}experience`, 'beginner');
  const [addsMotorcycle, setAddsMotorcycle] = usePageState(`${kept}adds`, false);
  const [motorcycle, setMotorcycle] = usePageState<MotorcycleForm>(
    `${kept}motorcycle`,
    emptyMotorcycleForm,
  );
  const [motorcycleErrors, setMotorcycleErrors] = useState<MotorcycleFormErrors>({});
  const [errors, setErrors] = useState<OnboardingErrors>({});
  const [message, setMessage] = useState('');
  // The initializer runs once, so a second try after a failure uses the same save function, and a
  // later `profile` object doesn't replace it.
  const [save] = useState(() => createOnboarding(profile));
  const { busy: saving, run } = useOneAtATime();

  // Leaves the key out instead of setting it to undefined; the other errors stay.
  const clearError = (field: keyof OnboardingErrors) =>
    setErrors(({ [field]: _, ...others }) => others);

  // Gathers the problems of all three fields in one pass, so the rider sees them together. It
  // replaces the whole error object, which also removes an earlier error about disciplines.
  const checkBasics = (): boolean => {
    const found: OnboardingErrors = {};
    const nameError = riderNameError(name);
    const numberError = startNumberError(startNumber);
    if (nameError) found.name = nameError;
    if (numberError) found.startNumber = numberError;
    if (!place) found.location = 'Выберите свой город.';
    setErrors(found);
    return Object.keys(found).length === 0;
  };

  /** `showTop` brings into view what stands far above the button. */
  const finish = async (showTop: () => void) => {
    // The step is kept page state, so the second step can be open without `next` having run just
    // before. On failure the rider goes back to the step where these errors belong. `!place` adds
    // no new rule; it narrows the type for `save`.
    if (!checkBasics() || !place) {
      setStep('basics');
      showTop();
      return;
    }
    if (disciplines.length === 0) {
      showTop();
      setErrors({ disciplines: 'Выберите хотя бы одну дисциплину.' });
      return;
    }
    // With the motorcycle switched off its form isn't validated, even when half filled, and null
    // is saved. The switch doesn't empty the form, so the entries are back when it is turned on
    // again.
    const checked = addsMotorcycle ? validateMotorcycle(motorcycle) : { errors: {}, data: null };
    setMotorcycleErrors(checked.errors);
    if (addsMotorcycle && !checked.data) return;

    setMessage('');
    try {
      // Once this is stored, the rider is led on from here.
      await save({
        name,
        startNumber,
        place,
        disciplines,
        experience,
        motorcycle: checked.data ?? null,
      });
      // Reached only when `save` has succeeded. After a failure the entries stay, and the rider
      // can try again without typing them anew.
      forgetPageState(kept);
    } catch (error) {
      setMessage(onboardingError(error));
    }
  };

  return {
    step,
    errors,
    message,
    saving,
    name,
    changeName: (text: string) => {
      setName(text);
      clearError('name');
    },
    startNumber,
    changeStartNumber: (text: string) => {
      setStartNumber(text);
      clearError('startNumber');
    },
    place,
    choosePlace: (chosen: PickedPlace) => {
      setPlace(chosen);
      clearError('location');
    },
    next: (): boolean => {
      const valid = checkBasics();
      if (valid) setStep('riding');
      return valid;
    },
    back: () => setStep('basics'),
    disciplines,
    // The last discipline can be removed here; an empty choice is refused only in `finish`.
    toggleDiscipline: (discipline: Discipline) => {
      setErrors({});
      setDisciplines((chosen) =>
        chosen.includes(discipline)
          ? chosen.filter((other) => other !== discipline)
          : [...chosen, discipline],
      );
    },
    experience,
    setExperience,
    addsMotorcycle,
    toggleMotorcycle: () => setAddsMotorcycle((open) => !open),
    motorcycle,
    motorcycleErrors,
    // The form arrives as one object, so the changed field isn't known, and the errors of all its
    // fields are cleared together.
    changeMotorcycle: (form: MotorcycleForm) => {
      setMotorcycle(form);
      setMotorcycleErrors({});
    },
    finish: (showTop: () => void) => run(() => finish(showTop)),
  };
}

export type Onboarding = ReturnType<typeof useOnboarding>;
