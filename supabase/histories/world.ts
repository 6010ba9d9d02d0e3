import { randomUUID } from 'node:crypto';

import { createUser } from '@/backend/auth/users';
import { asCaller } from '@/backend/database/caller';
import type { TestBackend } from '@/test/backend';

/*
 * Five riders, an outing with its group on the map, a club, and a trip with a guide. What is written here follows from
 * what the riders have done, never from what the backend answers, so that the two can be compared.
 */

export const RIDERS = ['A', 'B', 'C', 'D', 'E'] as const;
export type Rider = (typeof RIDERS)[number];

export interface Outing {
  id: string;
  revision: number;
  /** Null once the author's account is deleted and the chat stays for the others. */
  author: Rider | null;
  audience: 'everyone' | 'friends' | 'invite';
  isCancelled: boolean;
  going: Set<Rider>;
  wentOnce: Set<Rider>;
  sentAway: Set<Rider>;
  invitations: Map<Rider, 'pending' | 'accepted' | 'declined' | 'revoked'>;
}

export interface Group {
  id: string;
  /** Each with the number that stands for the rider's position. */
  members: Map<Rider, number>;
  /** Who stays for the own call for help only. */
  leaving: Set<Rider>;
  calls: Map<Rider, string>;
  /** By whom riders were called along. */
  invitations: Map<Rider, Rider>;
}

export interface Talk {
  id: string;
  riders: Set<Rider>;
  isOpen: boolean;
  requester: Rider;
}

export interface Trip {
  id: string;
  /** Null once the guide's account is deleted and the chat stays for the others. */
  guide: Rider | null;
  /** With one client, who has accepted the guide's offer. */
  isAgreed: boolean;
  isCancelled: boolean;
  isRecruiting: boolean;
  /** All but the guide. */
  company: Set<Rider>;
  places: Map<Rider, { id: string; status: 'pending' | 'confirmed' | 'gone' }>;
  leaders: Map<Rider, 'pending' | 'accepted'>;
}

/** The latest of a rider to a guide. */
export interface Request {
  id: string;
  client: Rider;
  guide: Rider;
  status: 'requested' | 'offered' | 'closed';
  title: Words;
  meeting: Words | null;
}

/** Words that stand nowhere else. */
export interface Words {
  id: string;
  text: string;
  of:
    | ('title' | 'meeting' | 'outing' | 'club' | 'nothing' | Talk)
    | ('trip title' | 'trip meeting' | 'trip' | 'application');
  by: Rider | null;
  /** Who has heard by these words that the outing or trip is off for them. */
  told: Set<Rider>;
  /** Who has them in a request or an offer of their own. */
  dealt: Set<Rider>;
}

export const pair = (a: Rider, b: Rider) => (a < b ? a + b : b + a);

export class World {
  readonly ids = {} as Record<Rider, string>;
  readonly rides = {} as Record<Rider, string>;
  readonly friends = new Set<string>();
  /** "AB": A blocks B. */
  readonly blocks = new Set<string>();
  readonly suspended = new Set<Rider>();
  readonly linked = new Set<Rider>();
  readonly talks = new Map<string, Talk>();
  readonly words: Words[] = [];
  readonly club = {
    id: randomUUID(),
    roles: new Map<Rider, 'owner' | 'admin' | 'member'>([['A', 'owner']]),
    /** Who wants to join, or by whom they were invited. */
    requests: new Map<Rider, Rider | null>(),
  };
  readonly guides = new Map<Rider, { route: string; isShown: boolean }>();
  outing: Outing | null = null;
  group: Group | null = null;
  trip: Trip | null = null;
  request: Request | null = null;

  constructor(
    readonly backend: TestBackend,
    private readonly number: number,
  ) {}

  /** Of whatever comes to be in the step of this number. */
  id(step: number): string {
    const part = (value: number, length: number) => String(value).padStart(length, '0');
    return `${part(this.number, 8)}-0000-4000-8000-${part(step, 12)}`;
  }

  async begin(): Promise<void> {
    for (const rider of RIDERS) await this.signUp(rider, 0);
    for (const a of RIDERS) for (const b of RIDERS) if (a < b) this.friends.add(a + b);
    await this.backend.db.query(
      `insert into public.friendships (user_low, user_high, requester_id, status)
       select a, b, a, 'accepted' from unnest($1::uuid[]) a, unnest($1::uuid[]) b where a < b`,
      [Object.values(this.ids)],
    );
    await this.backend.db.query(
      `insert into private.clubs (id, name, discipline, admission) values ($1, 'Клуб', 'both', 'request')`,
      [this.club.id],
    );
    await this.backend.db.query(`insert into private.club_members values ($1, $2, 'owner')`, [
      this.club.id,
      this.ids.A,
    ]);
  }

  /** The same rider always has the same phone. */
  async signUp(rider: Rider, step: number): Promise<void> {
    const place = RIDERS.indexOf(rider) + 1;
    const phone = `+7${9_000_000_000 + this.number * 10 + place}`;
    const { id } = await createUser(this.backend.db, { phone, phone_confirm: true });
    this.ids[rider] = id;
    this.rides[rider] = this.id(step * 10 + place);
    await this.backend.db.query('update public.profiles set name = $2 where id = $1', [
      id,
      `Райдер ${rider}`,
    ]);
    await this.backend.db.query(
      `insert into public.sessions (id, profile_id, type, started_at, status, sync_state)
       values ($2, $1, 'enduro', now(), 'completed', 'upload_complete')`,
      [id, this.rides[rider]],
    );
    await this.call(rider, 'chat_accept_terms', { p_version: '2026-09-06' });
  }

  /** Calls a function as this rider, as a phone would. */
  call(rider: Rider, name: string, values: Record<string, unknown>): Promise<unknown> {
    const named = Object.keys(values).map((key, index) => `${key} => $${index + 1}`);
    return this.read(rider, `public.${name}(${named.join(', ')})`, Object.values(values));
  }

  read(rider: Rider, expression: string, values: unknown[]): Promise<unknown> {
    const claims = { sub: this.ids[rider], role: 'authenticated' };
    return asCaller(this.backend.db, { role: 'authenticated', claims }, async (tx) => {
      const { rows } = await tx.query<{ answer: unknown }>(
        `select ${expression} as answer`,
        values,
      );
      return rows[0]?.answer;
    });
  }

  // How riders stand to each other, and what follows from it ---------------------------------------

  areFriends(a: Rider | null, b: Rider): boolean {
    return a !== null && this.friends.has(pair(a, b));
  }

  isBlocked(a: Rider | null, b: Rider): boolean {
    return a !== null && (this.blocks.has(a + b) || this.blocks.has(b + a));
  }

  inCompany(rider: Rider): boolean {
    const { outing } = this;
    return outing !== null && (outing.author === rider || outing.going.has(rider));
  }

  isInvited(rider: Rider): boolean {
    const invitation = this.outing?.invitations.get(rider);
    return invitation === 'pending' || invitation === 'accepted';
  }

  seesOuting(rider: Rider): boolean {
    const { outing } = this;
    if (!outing) return false;
    if (outing.audience === 'everyone' || this.inCompany(rider)) return true;
    if (this.isBlocked(outing.author, rider)) return false;
    if (this.isInvited(rider)) return true;
    return outing.audience === 'friends'
      ? this.areFriends(outing.author, rider)
      : outing.invitations.has(rider) ||
          // Not the next account with the same phone, which may be somebody else's.
          (outing.sentAway.has(rider) && outing.wentOnce.has(rider));
  }

  mayJoin(rider: Rider): boolean {
    const { outing } = this;
    if (!outing || outing.isCancelled) return false;
    if (this.inCompany(rider)) return true;
    if (this.isBlocked(outing.author, rider)) return false;
    const invitation = outing.invitations.get(rider);
    if (invitation === 'accepted') return true;
    if (outing.audience === 'invite') return false;
    if (invitation === 'pending') return true;
    if (outing.sentAway.has(rider)) return false;
    return outing.audience === 'everyone' || this.areFriends(outing.author, rider);
  }

  isCalledAlong(rider: Rider): boolean {
    const by = this.group?.invitations.get(rider);
    return by !== undefined && !this.isBlocked(by, rider);
  }

  inTrip(rider: Rider): boolean {
    return this.trip !== null && (this.trip.guide === rider || this.trip.company.has(rider));
  }

  seesTrip(rider: Rider): boolean {
    const { trip } = this;
    if (!trip) return false;
    if (!trip.isAgreed || this.inTrip(rider) || trip.leaders.has(rider)) return true;
    const place = trip.places.get(rider);
    return place !== undefined && (place.status !== 'gone' || !this.isBlocked(trip.guide, rider));
  }

  mayEnterClub(rider: Rider): boolean {
    const { roles } = this.club;
    const owner = [...roles].find(([, role]) => role === 'owner')?.[0];
    return owner !== undefined && !roles.has(rider) && !this.isBlocked(owner, rider);
  }

  // What each of them knows --------------------------------------------------------------------------

  get title(): Words | undefined {
    return this.outing ? this.words.findLast(({ of }) => of === 'title') : undefined;
  }

  private sees(rider: Rider, { of, by, dealt }: Words): boolean {
    if (dealt.has(rider)) return true;
    if (typeof of !== 'string') return of.riders.has(rider);
    switch (of) {
      case 'title':
        return this.seesOuting(rider);
      case 'meeting':
      case 'outing':
        return this.inCompany(rider);
      case 'club':
        return this.club.roles.has(rider);
      case 'trip title':
        return this.seesTrip(rider);
      case 'trip meeting':
      case 'trip':
        return this.inTrip(rider);
      case 'application':
        return this.seesTrip(rider) && (by === rider || this.trip?.guide === rider);
      case 'nothing':
        return false;
    }
  }

  private mayKnow(rider: Rider, words: Words): boolean {
    if (this.sees(rider, words) || words.told.has(rider)) return true;
    if (words !== this.title) return false;
    const ridesAlong = this.group?.members.has(rider) || this.isCalledAlong(rider);
    return ridesAlong || (this.linked.has(rider) && this.outing!.wentOnce.has(rider));
  }

  private async readTrip(rider: Rider): Promise<unknown> {
    if (!this.trip) return null;
    try {
      return await this.read(rider, 'public.guide_trip_detail($1)', [this.trip.id]);
    } catch (error) {
      if ((error as Error).message === 'trip_unavailable') return null;
      throw error;
    }
  }

  /** What riders read against what the relations of this moment give. */
  async differences(): Promise<string[]> {
    const found: string[] = [];
    for (const rider of RIDERS) {
      const values = [[this.rides[rider]], Object.values(this.ids)];
      const [unread, ...pages] = (await this.read(rider, EVERYTHING, values)) as [
        number,
        ...unknown[],
      ];
      const everything = JSON.stringify([...pages, await this.readTrip(rider)]);
      const compare = (what: string, text: string, mayKnow: boolean, mustKnow: boolean) => {
        const knows = everything.includes(text);
        if (knows && !mayKnow) found.push(`${rider} reads ${what}`);
        if (!knows && mustKnow) found.push(`${rider} misses ${what}`);
      };
      for (const words of this.words) {
        const { of, text } = words;
        // The outing itself has only the latest title; earlier ones stay where they were told.
        const mustKnow = this.sees(rider, words) && (of !== 'title' || words === this.title);
        const what = `${typeof of === 'string' ? of : 'letter'} ${text}`;
        compare(what, text, this.mayKnow(rider, words), mustKnow);
      }
      for (const [member, position] of this.group?.members ?? []) {
        const sees = this.group!.members.has(rider) && !this.isBlocked(member, rider);
        compare(`where ${member} is`, `"lat":${position}.5,`, sees, sees);
      }
      if (unread !== 0) found.push(`the bell of ${rider} is wrong by ${unread}`);
    }
    return found;
  }
}

/** All that a phone asks for. It begins with how far the bell is from the inbox. */
const EVERYTHING = `jsonb_build_array(
  (select count(*) from public.social_notifications where read_at is null) - (
    select count(*) from jsonb_array_elements(public.social_notification_inbox()) entry
    where entry -> 'read_at' = 'null'),
  public.social_notification_inbox(), public.messenger_inbox(), public.guide_my_dashboard() - 'profile',
  (select jsonb_agg(to_jsonb(t)) from public.social_notifications t),
  (select jsonb_agg(to_jsonb(t)) from public.social_events t),
  (select jsonb_agg(to_jsonb(t)) from public.social_event_meetings t),
  (select jsonb_agg(to_jsonb(t)) from public.social_messages t),
  (select jsonb_agg(to_jsonb(t)) from public.club_messages t),
  (select jsonb_agg(to_jsonb(t)) from public.dm_messages t),
  public.recording_group('list', '{}', auth.uid()),
  public.recording_invitations('incoming', '{}', auth.uid()),
  public.session_event_links_read($1::uuid[], auth.uid()),
  (select jsonb_agg(public.rider_upcoming_plans(id, 50)) from unnest($2::uuid[]) id))`;
