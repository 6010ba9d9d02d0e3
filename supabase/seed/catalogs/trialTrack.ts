/*
 * Describes one track as a constant that is complete once the module has loaded. `layout` builds
 * its two circuits, which share the shape of their picture and source and differ in number, name
 * and facts.
 */
import { createHash } from 'node:crypto';

import { TRACK_DIRECTORY } from '@/lib/config/settings';
import type { Place } from '@/lib/places/place';

/* A track that nobody built, for trying out what open data lack: layouts, prices, a contact. */

const NOTE = 'Это пробная запись для знакомства с приложением: такой трассы нет.';

/**
 * `number` goes into both the source id and the address, so it has to differ between layouts.
 * `picture` does more than name the image: its digest is taken from that word, and only `large` is
 * reported as lit. `facts` is passed on unchanged, so a layout may leave some out, as the small
 * one does with its height difference.
 */
const layout = (number: number, name: string, picture: string, facts: object) => ({
  sourceId: `mototrek:${number}`,
  name,
  url: `${TRACK_DIRECTORY.origin}/track/${number}`,
  schemaImage: {
    verification: 'verified_image',
    url: `${TRACK_DIRECTORY.imageOrigin}/storage/track/1/velq-trial-${picture}.jpg`,
    width: 1200,
    height: 900,
    sha256: createHash('sha256').update(picture).digest('hex'),
  },
  facts,
  reportedFlags: { light: picture === 'large', season: false },
  contacts: {},
  observedAt: '2026-09-30',
});

/**
 * `lengthM` repeats the length of the large circuit, 1640, and isn't computed from the layouts, so
 * a change to one needs the same change in the other.
 */
export const TRIAL_TRACK: Place = {
  id: 'trial:track-1',
  name: 'Пробная трасса · Два круга',
  aliases: [],
  latitude: 60.0912,
  longitude: 30.6127,
  categories: ['motocross_track'],
  disciplines: ['motocross'],
  address: 'Токсово, 9 км к юго-востоку · Санкт-Петербург, 25 км',
  region: 'Ленинградская область',
  description: `Большой круг со столами и волнами и малый для тех, кто учится. ${NOTE}`,
  surface: 'sand',
  phone: null,
  website: null,
  email: null,
  openingHours: 'Tu-Su 10:00-20:00',
  fee: 'yes',
  charge: '1 500 ₽ за день, дети бесплатно',
  access: 'customers',
  operator: 'Пробный мотоклуб',
  contactPerson: null,
  vk: null,
  telegram: null,
  lengthM: 1640,
  schoolSubtype: null,
  descriptionGenerated: false,
  coordinateMethod: 'trial',
  reviewReasons: [],
  sources: [
    { id: 'trial', label: 'Пробные данные VELQ', url: 'https://example.org/velq-trial-track' },
  ],
  fieldSources: {},
  conflicts: {},
  mototrek: {
    version: 1,
    layouts: [
      layout(1, 'Большой круг', 'large', {
        lengthM: 1640,
        heightDifference: 14,
        leftTurns: 9,
        rightTurns: 6,
        elementsCount: 11,
      }),
      layout(2, 'Малый круг', 'small', { lengthM: 720, leftTurns: 4, rightTurns: 1 }),
    ],
  },
};
