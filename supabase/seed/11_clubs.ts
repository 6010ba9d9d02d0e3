/*
 * Plants each club with its picture, members and requests to join. Within a round the order
 * matters: members refer to the club, and requests need its owner and pass over those who already
 * have a role. The name of a club's picture also serves as the key that picks out the three clubs
 * which concern the demo rider.
 */
import type { Transaction } from '@electric-sql/pglite';

import type { StorePicture } from '@/backend/database/seed';

import { SEED_CLUBS } from './clubs/clubs';

/* Clubs of the seed's riders. The demo rider belongs to one, owns one, and is invited to one. */

const DEMO = '5eed0000-0000-4000-8000-000000000001';
const OWNED = 'odin-bak';
const JOINED = 'dva-takta';
const INVITING = 'korni-i-kamni';

export async function seed(tx: Transaction, storePicture: StorePicture): Promise<void> {
  for (const [index, club] of SEED_CLUBS.entries()) {
    const number = String(index + 1).padStart(12, '0');
    const id = `5eed0011-0000-4000-8000-${number}`;
    const picture = `${id}/5eed0012-0000-4000-8000-${number}.jpg`;
    await storePicture('club-avatars', picture, `clubs/${club.picture}.jpg`);
    const { city, region } = club.location;
    // The set drops a repeated name, so a city that is its own region appears once: Москва and
    // Москва give "Москва".
    const location = {
      ...club.location,
      country: 'Россия',
      label: [...new Set([city, region])].join(', '),
    };
    // The first club is 30 months old and each next one a month younger. Members join from about
    // 11 months ago, so clubs are older than their memberships as long as there are no more than
    // 20 of them.
    await tx.query(
      `insert into private.clubs
         (id, name, description, city, location, discipline, admission, avatar_path, created_at)
       values ($1, $2, $3, $4, $5, $6, $7, $8, now() - $9 * interval '1 month')`,
      [
        id,
        club.name,
        club.description,
        city,
        location,
        club.discipline,
        club.admission,
        picture,
        30 - index,
      ],
    );
    await addMembers(tx, id, club.members, club.picture === OWNED);
    // addMembers leaves the demo rider out of clubs that aren't owned, so this membership is added
    // by itself, with the table's default role. Without the profile nothing is inserted.
    if (club.picture === JOINED) {
      await tx.query(
        `insert into private.club_members (club_id, profile_id)
         select $1, id from public.profiles where id = $2`,
        [id, DEMO],
      );
    }
    await addRequests(tx, id, club.picture === INVITING);
  }
}

/** Neighbours first. The one who has been there longest owns the club, the next two run it too. */
async function addMembers(tx: Transaction, club: string, count: number, isOwned: boolean) {
  // In the owned club the demo rider sorts first and so becomes the owner. The hash of both ids
  // shuffles the rest differently for each club, but the same way each time. The third is an admin
  // only in clubs planned for more than 8: of 9 members two are admins, of 8 only one. Positions
  // are numbered in a subquery because a window function can't be used in where.
  await tx.query(
    `insert into private.club_members (club_id, profile_id, role, joined_at)
     select $1, id, case position when 1 then 'owner' when 2 then 'admin'
       when 3 then case when $2 > 8 then 'admin' else 'member' end else 'member' end,
       now() - interval '11 months' + position * interval '5 days'
     from (
       select p.id, row_number() over (
         order by p.id = $3 desc, p.city = c.city desc, md5(concat(p.id, c.id))) as position
       from public.profiles p join private.clubs c on c.id = $1
       where p.id::text like '5eed0000-%' and (p.id <> $3 or $4)
     ) riders
     where position <= $2`,
    [club, count, DEMO, isOwned],
  );
}

/** Two riders who ask to join and one who is invited, as far as there are any left. */
async function addRequests(tx: Transaction, club: string, invitesDemo: boolean) {
  // The first rider is passed along with the owner, as the one who invites; the others have null
  // there and ask by themselves. A club with admission by request gets up to three rows, any other
  // only the invitation. If the demo rider is let in, sorting puts that rider first, and so the
  // invitation goes there.
  await tx.query(
    `select private.ask_to_join(c, r.id, case when r.position = 1 then o.profile_id end)
     from private.clubs c
     join private.club_members o on o.club_id = c.id and o.role = 'owner'
     cross join lateral (
       select p.id, row_number() over (order by p.id = $2 desc, md5(concat(c.id, p.id))) as position
       from public.profiles p
       where p.id::text like '5eed0000-%' and (p.id <> $2 or $3)
         and private.club_role(c.id, p.id) is null and not private.is_blocked(p.id, o.profile_id)
     ) r
     where c.id = $1 and r.position <= case c.admission when 'request' then 3 else 1 end`,
    [club, DEMO, invitesDemo],
  );
}
