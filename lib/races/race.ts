/** An announced race, as the calendar's sources tell it. Dates are days without a time zone. */
export interface Race {
  id: string;
  title: string;
  discipline: RaceDiscipline;
  country_code: RaceCountry;
  /** YYYY-MM-DD, as all dates here; a race still runs on its last day. */
  start_date: string;
  end_date: string;
  date_precision: 'date';
  starts_at: null;
  ends_at: null;
  timezone: null;
  city: string | null;
  region: string | null;
  /** The venue: a track, a base, a district. */
  place: string | null;
  coordinates: RaceCoordinates | null;
  organizer: string | null;
  source_url: string;
  source_name: string;
  source_kind: 'federation_calendar' | 'registration_page' | 'organizer_announcement';
  source_urls: string[];
  fetched_at: string;
  /** The SHA-256 of each source as it was when it was read. */
  source_hashes: Record<string, string>;
  summary: string;
  status: 'announced' | 'cancelled';
  schedule_local: RaceScheduleItem[];
  /** What the sources leave open. */
  uncertainty: string[];
  registration_url: string | null;
  registration_kind: 'web_form' | 'platform_app_instructions' | null;
  source_key: string;
  date_note: string | null;
  poster: RacePosterRecord | null;
  contacts: RaceContact[];
  entry_fee: RaceFee | null;
  classes: string[];
  amenities: string[];
  regulations_url: string | null;
  /** When the calendar first had it. */
  first_seen_at?: string;
  cancellation?: RaceCancellation | null;
}

export const RACE_DISCIPLINES = ['motocross', 'supercross', 'enduro', 'hard_enduro'] as const;
export type RaceDiscipline = (typeof RACE_DISCIPLINES)[number];

export type RaceCountry = 'RU' | 'BY';

export interface RaceCoordinates {
  latitude: number;
  longitude: number;
  /** The venue itself as a source gives it, or only the middle of its town. */
  precision: 'published_pin' | 'locality';
  source_url: string;
}

export interface RacePosterRecord {
  url: string;
  caption: string;
  source_url: string;
}

export interface RaceContact {
  kind: 'phone' | 'email' | 'telegram' | 'vk' | 'website';
  value: string;
  label: string;
  source_url: string;
}

export interface RaceFee {
  summary: string;
  details: string[];
  /** Roubles when left out, which only Russian races do. */
  currency?: 'RUB' | 'BYN';
  source_url: string;
}

export interface RaceScheduleItem {
  date: string;
  /** HH:MM at the venue. */
  local_time: string;
  label: string;
}

export interface RaceCancellation {
  reason: string;
  confirmed_at: string;
  source_url: string;
}

/** The race calendar as one dated piece: it is taken or refused as a whole. */
export interface RaceDataset {
  schema_version: 1;
  dataset_id: string;
  scope: { country: string; from: string; to: string; disciplines: RaceDiscipline[] };
  generated_at: string;
  publication_note: string;
  events: Race[];
  exclusions: { title: string; reason: string; source_url: string }[];
}
