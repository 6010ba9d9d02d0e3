/*
 * Two inputs for a listing form, one for the city and one for the price. Neither keeps the value
 * itself: it is read from the listing, and an edit goes back through change as a patch holding
 * that one key.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';

import { SelectField } from '@/components/ui/SelectField';
import { TextField } from '@/components/ui/TextField';
import { useAccountState } from '@/lib/account/accountState';
import type { Listing, ListingErrors } from '@/lib/classifieds/listing';

import { CitySearch } from './CitySearch';

/**
 * The highest price that can be typed is therefore 99 999 999.
 */
const MOST_DIGITS = 8;

/** What the forms of goods and of services share. */
export interface ListingFieldProps {
  listing: Listing;
  errors: ListingErrors;
  change: (patch: Partial<Listing>) => void;
}

export function CityField({
  label,
  listing: { city },
  errors,
  change,
}: ListingFieldProps & { label: string }) {
  const [isSearching, setSearching] = useState(false);
  // Where the search begins when the listing has no city yet. It is not written to the listing
  // until a city is chosen.
  const home = useAccountState((state) => state.profile?.city);
  return (
    <>
      <SelectField
        label={label}
        accessibilityLabel={label}
        value={city}
        placeholder="Выбрать город"
        error={errors.city}
        onPress={() => {
          Keyboard.dismiss();
          setSearching(true);
        }}
      />
      {isSearching ? (
        <CitySearch
          initialQuery={city || home || ''}
          onChoose={(next) => change({ city: next })}
          onClose={() => setSearching(false)}
        />
      ) : null}
    </>
  );
}

export function PriceField({
  label,
  listing: { price },
  errors,
  change,
}: ListingFieldProps & { label: string }) {
  return (
    <TextField
      label={label}
      keyboardType="number-pad"
      placeholder="0"
      value={price === null ? '' : String(price)}
      error={errors.price}
      onChangeText={(text) => {
        // The length counts without spaces: a pasted "10 000 000" must not become 100 000.
        const digits = text.replace(/\D/g, '').slice(0, MOST_DIGITS);
        // Cleared text gives null, which shows as an empty field. "0" is a non-empty string, so it
        // gives the price 0.
        change({ price: digits ? Number(digits) : null });
      }}
    />
  );
}
