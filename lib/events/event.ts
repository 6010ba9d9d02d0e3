import type { ClubPerson } from '@/lib/clubs/clubPeople';
import { isOnEarth } from '@/lib/geo/coordinate';

/** In the order of the choice. */
export const EVENT_AUDIENCES = {
  everyone: 'Все',
  friends: 'Только друзья',
  invite: 'По приглашению',
} as const;

/** For whom an event is; riders' own levels have other names. */
export const EXPERIENCE_LABELS = {
  beginner: 'Новичок',
  intermediate: 'Любитель',
  advanced: 'Опытный',
} as const;

export type EventAudience = keyof typeof EVENT_AUDIENCES;
export type EventExperience = keyof typeof EXPERIENCE_LABELS;

/** An outing ("ride") or race that riders organise. */
export interface SocialEvent {
  id: string;
  /** Nobody's id once the author's account is deleted. */
  author_id: string;
  /** Grows with every change; a change says on which one it rests. */
  revision: number;
  kind: 'ride' | 'race';
  /** "guide" for guided trips, which have a page of their own. */
  management_kind?: string | null;
  status: 'published' | 'cancelled';
  audience: EventAudience;
  title: string;
  description: string;
  organizer: string | null;
  official_url: string | null;
  gpx_url: string | null;
  region: string;
  city: string;
  /** The track or forest where people ride. */
  meeting_area: string;
  public_lat: number | null;
  public_lng: number | null;
  /** "venue" when the public point is the very place. */
  location_precision: 'area' | 'venue';
  starts_at: string;
  duration_minutes: number;
  timezone: string | null;
  discipline: 'enduro' | 'mx';
  experiences: EventExperience[];
  pace: string;
  terrain: string;
  created_at: string;
  /** Only in the answer to a publication: who of the chosen riders couldn't be invited. */
  left_out?: string[];
}

/** Where exactly the company meets. Only the company and the author can read it. */
export interface EventMeeting {
  event_id: string;
  meeting_details: string;
  latitude: number | null;
  longitude: number | null;
}

type PublishedFields = Pick<
  SocialEvent,
  | 'audience'
  | 'kind'
  | 'title'
  | 'description'
  | 'region'
  | 'city'
  | 'public_lat'
  | 'public_lng'
  | 'location_precision'
  | 'meeting_area'
  | 'discipline'
  | 'experiences'
  | 'pace'
  | 'terrain'
  | 'official_url'
  | 'organizer'
  | 'gpx_url'
  | 'starts_at'
  | 'duration_minutes'
>;

/** What is sent when an event is published, changed or restored. */
export interface EventInput extends PublishedFields {
  timezone?: string;
  /** The profile ids of the riders to invite. */
  invitees: string[];
  /** The same riders as the picker gave them: some come from a club. */
  club_people?: ClubPerson[];
  meeting_lat: number | null;
  meeting_lng: number | null;
  meeting_details: string;
}

/** The point that everybody who sees the event may see. */
export function hasPublicPoint(
  event: Pick<SocialEvent, 'public_lat' | 'public_lng'>,
): event is { public_lat: number; public_lng: number } {
  return isOnEarth({ latitude: event.public_lat!, longitude: event.public_lng! });
}
