import { defaultServiceOrigin } from '@/lib/platform/serviceOrigin';

/*
 * Build settings. Each comes from an environment variable that Expo compiles into the app
 * (`.env.example` lists them). Without any, the app talks to the local backend.
 */

function withoutTrailingSlash(address: string): string {
  return address.replace(/\/+$/, '');
}

/** The local backend serves everything itself; a real one has its services at an address of their own. */
const serviceOrigin = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_SERVICE_ORIGIN ||
    (process.env.EXPO_PUBLIC_SUPABASE_URL ? '' : defaultServiceOrigin()),
);
const webOrigin = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_WEB_ORIGIN || serviceOrigin || defaultServiceOrigin(),
);

export const SUPABASE_URL = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_SUPABASE_URL || defaultServiceOrigin(),
);

/** Where forecasts come from: a hosted project has them at the phone service. */
export const WEATHER_ORIGIN = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_WEATHER_ORIGIN || SUPABASE_URL,
);

/** The public key of the local backend; a hosted project has its own. It grants no rights by itself. */
const LOCAL_ANON_KEY =
  'eyJhbGciOiJIUzI1NiIsInR5cCI6IkpXVCJ9.eyJyb2xlIjoiYW5vbiIsImlzcyI6InZlbHEtbG9jYWwifQ.Znc_yJhISrIkZ6ripyj84EDnDrYVcDNpVCdnu-4O7sQ';

export const SUPABASE_ANON_KEY = process.env.EXPO_PUBLIC_SUPABASE_ANON_KEY || LOCAL_ANON_KEY;

/** Names the stored session, so that it survives a change of the backend's address. */
export const SUPABASE_PROJECT_REF = process.env.EXPO_PUBLIC_SUPABASE_PROJECT_REF || 'velq';

/** The backend of builds that did not yet mark their sessions with an address. */
export const LEGACY_SUPABASE_URL = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_LEGACY_SUPABASE_URL || SUPABASE_URL,
);

export const MAPBOX_ACCESS_TOKEN = process.env.EXPO_PUBLIC_MAPBOX_ACCESS_TOKEN || '';

/** Empty in a build that names no service: signing in then says so. */
export const MOBILE_AUTH_URL = serviceOrigin && `${serviceOrigin}/api/mobile-auth`;

/** The project whose push service reaches this build; phones get no pushes without one. */
export const PUSH_PROJECT_ID = process.env.EXPO_PUBLIC_PUSH_PROJECT_ID || '';

/** The chat with the team; served beside the phone checks. */
export const SUPPORT_URL = `${serviceOrigin}/api/app-support`;

export const PUBLIC_DOCUMENTS = {
  privacy: `${webOrigin}/privacy`,
  terms: `${webOrigin}/terms`,
  support: `${webOrigin}/support`,
  download: `${webOrigin}/#download`,
  email: process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@velq.example',
} as const;

/** The outside directory of track layouts and the host of its pictures; other links are refused. */
export const TRACK_DIRECTORY = {
  origin: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_TRACK_DIRECTORY_ORIGIN || 'https://tracks.example',
  ),
  imageOrigin: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_TRACK_DIRECTORY_IMAGE_ORIGIN || 'https://images.tracks.example',
  ),
} as const;

/** Finds the towns of races that no reference list places. */
export const GEOCODER_ORIGIN = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_GEOCODER_ORIGIN || 'https://geocoding-api.open-meteo.com',
);

const ruStore = withoutTrailingSlash(
  process.env.EXPO_PUBLIC_RUSTORE_ORIGIN || 'https://www.rustore.ru',
);

/** Where the app is published. Updates and reviews lead nowhere else. */
export const STORES = {
  ruStorePage: `${ruStore}/catalog/app/com.velq.app`,
  appStore: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_APP_STORE_ORIGIN || 'https://apps.apple.com',
  ),
  /** The digits of the app's page. */
  appStoreId: process.env.EXPO_PUBLIC_APP_STORE_ID || '',
  testFlight: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_TESTFLIGHT_ORIGIN || 'https://testflight.apple.com',
  ),
} as const;

/** Where riders write reviews; the App Store has a page only once the app is there. */
export const REVIEW_URLS = {
  ios: STORES.appStoreId && `${STORES.appStore}/app/id${STORES.appStoreId}?action=write-review`,
  android: STORES.ruStorePage,
} as const;

/** Only these hosts may hand out the app as a file. */
export const APK_ORIGINS = [webOrigin, serviceOrigin, SUPABASE_URL] as const;

/** Where links to outside maps, to the terms of the map's data and to chats lead. */
export const OUTSIDE_SITES = {
  yandexMaps: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_YANDEX_MAPS_ORIGIN || 'https://yandex.ru',
  ),
  googleMaps: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_GOOGLE_MAPS_ORIGIN || 'https://www.google.com',
  ),
  openStreetMap: withoutTrailingSlash(
    process.env.EXPO_PUBLIC_OPENSTREETMAP_ORIGIN || 'https://www.openstreetmap.org',
  ),
  whatsApp: withoutTrailingSlash(process.env.EXPO_PUBLIC_WHATSAPP_ORIGIN || 'https://wa.me'),
} as const;

/** The address that shared links of events begin with. */
export const EVENT_LINK_ORIGIN = webOrigin;

/** The shared demo account's number in E.164. */
export const DEMO_PHONE = process.env.EXPO_PUBLIC_DEMO_PHONE || '+79990000000';

export const PHONE_AUTH_ENABLED = true;

/** On: account work needs a verified phone number. */
export const PHONE_AUTH_REQUIRED = true;
