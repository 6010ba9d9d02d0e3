/*
 * Turns the draft's coordinates, city and region into a value for the map field and writes a
 * picked place back in one change. If the point has a region but no city, a second field asks for
 * a nearby town, whose answer fills in the city and leaves the point alone.
 */
import { LocationField } from '@/components/search/LocationField';
import { placeLabel, type PickedPlace } from '@/lib/search/pickedPlace';

import type { EventFormState } from './useEventForm';

const lower = (text: string) => text.trim().toLocaleLowerCase('ru-RU');

/** Where people ride; out in the country also the town by which others find it. */
export function PlaceSection({ form }: { form: EventFormState }) {
  const { draft, errors, disabled } = form;
  const { public_lat: latitude, public_lng: longitude, city, region } = draft;
  // Compared with null because 0 is a valid coordinate. Half a pair counts as no place.
  const value: PickedPlace | null =
    latitude != null && longitude != null
      ? { latitude, longitude, city, region, country: null, label: placeLabel(city, region) }
      : null;
  const isCityMissing = !!region && !city;

  // Takes the town if its region equals the draft's after trimming and lowercasing. The town's own
  // coordinates are left out, as they would move the riding point.
  const chooseTown = (town: PickedPlace) => {
    if (lower(town.region) === lower(region)) {
      form.change({ city: town.city }, ['city', 'region']);
      return;
    }
    const wrongRegion = 'Выберите населённый пункт в той же области, что и точка катания.';
    // The other messages are carried along. The region is filled in at this point, so this message
    // shows under the town field; the map field shows errors.region while the region is empty.
    form.showErrors({ ...errors, region: wrongRegion });
  };
  return (
    <>
      <LocationField
        label="Место выезда"
        description="Откроется карта: выберите место и подтвердите точку."
        allowArea
        value={value}
        city={city}
        region={region}
        error={errors.public_lat ?? errors.meeting_area ?? (region ? null : errors.region)}
        disabled={disabled}
        onChange={(place) =>
          form.change(
            {
              public_lat: place.latitude,
              public_lng: place.longitude,
              city: place.city,
              region: place.region,
              meeting_area: place.label,
            },
            ['region', 'public_lat', 'meeting_area'],
          )
        }
      />
      {isCityMissing ? (
        <LocationField
          label="Ближайший населённый пункт"
          description="Для поиска выезда выберите ближайший город или посёлок в этой области. Точка катания останется на месте."
          value={null}
          region={region}
          error={errors.region}
          disabled={disabled}
          onChange={chooseTown}
        />
      ) : null}
    </>
  );
}
