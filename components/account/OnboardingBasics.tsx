/*
 * Draws the name, start number and home town fields of onboarding. The values and their errors
 * live in the onboarding object passed in, and edits go straight back to it; the only local state
 * is whether the town search is open. A town picked there is turned into a place, handed to the
 * onboarding object, and the search closes.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { LocationField } from '@/components/search/LocationField';
import { UnifiedMapSearch } from '@/components/search/UnifiedMapSearch';
import { Button } from '@/components/ui/Button';
import { TextField } from '@/components/ui/TextField';
import { placeLabel } from '@/lib/search/pickedPlace';
import { geographyPlace, type SearchDocument } from '@/lib/search/searchDocument';

import { form } from './formStyles';
import { StartNumberField } from './StartNumberField';
import type { Onboarding } from './useOnboarding';

/**
 * Kept outside the component so that each render passes the same array, not a new empty one that
 * would look like a changed prop.
 */
const NO_DOCUMENTS: readonly SearchDocument[] = [];

/** The first step: name, start number and home town. */
export function OnboardingBasics({
  onboarding,
  onNext,
}: {
  onboarding: Onboarding;
  onNext: () => void;
}) {
  const { name, startNumber, place, errors } = onboarding;
  const [searching, setSearching] = useState(false);

  const chooseTown = (document: SearchDocument) => {
    const town = geographyPlace(document);
    // A result without both a city and a region is ignored: nothing is stored and the search stays
    // open for another pick. Both parts are needed for the label built below.
    if (!town?.city || !town.region) return;
    onboarding.choosePlace({ ...town, label: placeLabel(town.city, town.region) });
    setSearching(false);
  };

  return (
    <>
      <Text accessibilityRole="header" style={form.title}>
        Давайте знакомиться
      </Text>
      <Text style={form.text}>Имя и город помогут райдерам найти вас и позвать кататься.</Text>
      <TextField
        label="Имя или ник"
        placeholder="Как к вам обращаться"
        maxLength={100}
        error={errors.name}
        value={name}
        onChangeText={onboarding.changeName}
      />
      <StartNumberField
        value={startNumber}
        error={errors.startNumber}
        onChange={onboarding.changeStartNumber}
      />
      <LocationField
        value={place}
        description=""
        error={errors.location}
        onChange={onboarding.choosePlace}
        onSearchCity={() => setSearching(true)}
      />
      {searching ? (
        <UnifiedMapSearch
          context="profileCity"
          documents={NO_DOCUMENTS}
          initialQuery={place?.city}
          onChoose={chooseTown}
          onClose={() => setSearching(false)}
        />
      ) : null}
      <Button title="Продолжить" endIcon="chevron" onPress={onNext} />
    </>
  );
}
