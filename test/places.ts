/*
 * Builds a complete place record for tests, with most optional details null. The caller's fields
 * are spread last and win over the defaults.
 */
import type { Place } from '@/lib/places/place';

/** A sound record of the place catalog. */
export function placeWith(fields: Partial<Place> = {}): Place {
  // The lists and objects are made anew on each call, so records share nothing. Fields are
  // replaced whole: a given sources list takes the place of the default one, it isn't added to it.
  return {
    id: 'osm:way/1',
    name: 'Мотокроссовая трасса',
    aliases: [],
    latitude: 55.1,
    longitude: 38.7,
    categories: ['motocross_track'],
    disciplines: ['motocross'],
    address: null,
    region: 'Московская область',
    description: null,
    surface: null,
    phone: null,
    website: null,
    email: null,
    openingHours: null,
    fee: null,
    charge: null,
    access: null,
    operator: null,
    contactPerson: null,
    vk: null,
    telegram: null,
    lengthM: null,
    schoolSubtype: null,
    descriptionGenerated: true,
    coordinateMethod: 'osm_way_bounds_centre',
    reviewReasons: [],
    sources: [{ id: 'way/1', label: 'OpenStreetMap', url: 'https://www.openstreetmap.org/way/1' }],
    fieldSources: {},
    conflicts: {},
    ...fields,
  };
}
