import type { SocialEvent } from '@/lib/events/event';
import type { GeoPoint } from '@/lib/geo/coordinate';
import type { PickedPlace } from '@/lib/search/pickedPlace';

/*
 * What guides and their riders exchange, as the server has it. Sums are whole kopecks and end in
 * `_minor`; times are instants; days are YYYY-MM-DD. A trip has the id of its event.
 */

export interface GuideProfileForm {
  title: string;
  description: string;
  experience: string;
  areas: PickedPlace[];
  /** Paths in the bucket guide-photos; the first one is the cover. */
  photos: string[];
}

export type GuideState = 'draft' | 'pending' | 'approved' | 'changes';
export type Difficulty = 'beginner' | 'intermediate' | 'advanced';

export interface PriceTerms {
  price_minor: number;
  price_unit: 'person' | 'group';
  price_period: 'trip' | 'day';
  /** The price is a lower bound. */
  price_from: boolean;
  days: number;
}

export interface ProgramTerms extends PriceTerms {
  title: string;
  description: string;
  difficulty: Difficulty;
  pace?: string;
  terrain?: string;
  distance_km?: string;
  requirements?: string;
  included: string;
  excluded: string;
  cancellation: string;
  photos: string[];
  /** Motorcycles can be rented. */
  rental: boolean;
  max_party: number;
}

export interface GuideProgram {
  id: string;
  guide_id: string;
  revision: number;
  published: boolean;
  /** Hidden by a moderator. */
  suspended: boolean;
  data: ProgramTerms;
}

export interface TripTerms extends ProgramTerms {
  place: PickedPlace;
}

/** A coming trip on its guide's page. */
export interface TripSummary {
  id: string;
  title: string;
  starts_at: string;
  timezone: string;
  terms: TripTerms;
  recruiting: boolean;
  capacity: number;
  used: number;
}

/** What everybody sees of a guide. */
export interface PublicGuide {
  id: string;
  /** The version that was approved last. */
  data: GuideProfileForm | null;
  programs: GuideProgram[];
}

/** The account's own profile. */
export interface GuideRecord extends PublicGuide {
  revision: number;
  state: GuideState;
  hidden: boolean;
  suspended: boolean;
  /** The moderator's remark. */
  note: string;
  /** What was last sent to the moderators. */
  draft: GuideProfileForm;
}

/** Of another guide, the fields that only the owner sees are missing. */
export type GuideDetail = PublicGuide &
  Partial<Omit<GuideRecord, keyof PublicGuide>> & { trips: TripSummary[] };

export type ApplicationStatus = 'pending' | 'confirmed' | 'declined' | 'withdrawn' | 'cancelled';

export interface TripApplication {
  id: string;
  revision: number;
  profile_id: string;
  name: string;
  status: ApplicationStatus;
  /** Places, the applicant's own included. */
  party_size: number;
  rentals: number;
  note: string;
  /** For the whole company, fixed when it applied. */
  total_minor: number;
}

/** A second guide; takes no place. */
export interface TripLeader {
  profile_id: string;
  name: string;
  status: 'pending' | 'accepted' | 'declined' | 'revoked';
  revision: number;
}

export interface GuideTrip {
  event_id: string;
  guide_id: string;
  program_id: string | null;
  revision: number;
  event: SocialEvent;
  terms: TripTerms;
  capacity: number;
  /** Places of confirmed applications. */
  used: number;
  minimum: number;
  recruiting: boolean;
  /** The meeting is known to the guide and to whoever goes; null for others. */
  meeting: string | null;
  /** See `exactMeetingPoint` for what it stands for. */
  coordinate: GeoPoint | null;
  /** The guide has all of them, a rider only the own ones. */
  applications: TripApplication[];
  leaders: TripLeader[];
}

export interface RequestData {
  program_id: string;
  program_title: string;
  /** The route as it was when the rider asked; not in the dashboard. */
  program?: ProgramTerms;
  party_size: number;
  rentals: number;
  note: string;
  /** One to three days; early requests have only the text of `dates`. */
  requested_dates?: string[];
  dates: string;
  total_minor: number | null;
}

export interface OfferTerms {
  program_id: string;
  starts_at: string;
  ends_at: string;
  timezone: string;
  place: PickedPlace;
  meeting: string;
  capacity: number;
  minimum: number;
  party_size: number;
  rentals: number;
  total_minor: number;
  included: string;
  excluded?: string;
  cancellation: string;
  expires_at: string;
}

export interface GuideOffer {
  data: OfferTerms;
  /** Afterwards the rider can't accept it any more. */
  expires_at: string;
}

export type RequestStatus = 'requested' | 'offered' | 'accepted' | 'closed';

export interface GuideRequest {
  id: string;
  revision: number;
  status: RequestStatus;
  guide_id: string;
  guide_name: string;
  profile_id: string;
  client_name: string;
  /** The trip, once the offer was accepted. */
  event_id: string | null;
  data: RequestData;
  offer: GuideOffer | null;
}

/** Own things and received ones together: `profile_id` and `guide_id` tell them apart. */
export interface GuideDashboard {
  profile: GuideRecord | null;
  applications: (Pick<TripApplication, 'id' | 'profile_id' | 'party_size' | 'status'> & {
    event_id: string;
    title: string;
  })[];
  requests: GuideRequest[];
  trips: { id: string; title: string; starts_at: string; status: SocialEvent['status'] }[];
  invitations: { event_id: string; title: string; status: TripLeader['status'] }[];
}

export interface GuideCapabilities {
  /** False while nothing new may be published or asked for. */
  enabled: boolean;
  /** The account moderates guides. */
  admin: boolean;
}
