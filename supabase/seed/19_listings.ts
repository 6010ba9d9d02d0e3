/*
 * Stores the pictures of each listing and then inserts it under its seller, with the city from the
 * seller's profile. A seller without a profile, or with a city shorter than two characters, is
 * passed over before any picture is stored. Ids come from the place in the list, so moving an
 * entry changes its id and those of its photos.
 */
import type { Transaction } from '@electric-sql/pglite';

import type { StorePicture } from '@/backend/database/seed';

import { SEED_LISTINGS } from './classifieds/listings';

/* What the seed's riders sell and offer, newest first and a few hours apart. */

/** A motorcycle heads the feed. */
const FIRST = 3;

const digits = (number: number, length: number) => String(number).padStart(length, '0');

export async function seed(tx: Transaction, storePicture: StorePicture): Promise<void> {
  for (const [index, listing] of SEED_LISTINGS.entries()) {
    const owner = `5eed0000-0000-4000-8000-${digits(listing.seller, 12)}`;
    const id = `5eed0019-0000-4000-8000-${digits(index + 1, 12)}`;
    const { rows } = await tx.query<{ city: string }>(
      'select city from public.profiles where id = $1 and char_length(city) >= 2',
      [owner],
    );
    if (!rows[0]) continue;
    const photos: string[] = [];
    // Splitting an empty text gives one empty name, which the filter removes, so such a listing
    // has no photos. The third photo of the seventh listing is named
    // 5eed0002-0019-4000-8000-000000000007.
    for (const [place, picture] of listing.pictures.split(' ').filter(Boolean).entries()) {
      const name = `5eed${digits(place, 4)}-0019-4000-8000-${digits(index + 1, 12)}`;
      const path = `${owner}/${id}/${name}.jpg`;
      await storePicture('classified-photos', path, `classifieds/${picture}.jpg`);
      photos.push(path);
    }
    // The shape of the details tells a service from goods; the listing has no field for it.
    const isService = 'workplace' in listing.details;
    // Goods and services mix as they would by themselves.
    const hours = (((index + SEED_LISTINGS.length - FIRST) * 23) % SEED_LISTINGS.length) * 5 + 1;
    // The entry at index 3 gets remainder 0 and so 1 hour, the newest. Adding the length first
    // keeps the entries before it from going negative. Of 40 listings, the one at index 4 would
    // get 23 * 5 + 1 = 116 hours. Each has an hour of its own as long as the length isn't a
    // multiple of 23.
    await tx.query(
      `insert into private.listings (id, owner_id, kind, title, description, category, city, price,
         price_unit, photos, details, status, accepted, published_at)
       values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, '', now() - $13 * interval '1 hour')`,
      [
        id,
        owner,
        isService ? 'service' : 'goods',
        listing.title,
        listing.description,
        listing.category,
        rows[0].city,
        listing.price ?? null,
        listing.unit ?? '',
        photos,
        listing.details,
        listing.status ?? 'active',
        hours,
      ],
    );
  }
}
