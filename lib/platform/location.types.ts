export interface Fix {
  latitude: number;
  longitude: number;
  /** Metres; null when the device gives none. So are the fields below. */
  altitude: number | null;
  accuracy: number | null;
  altitudeAccuracy: number | null;
  /** Degrees from north. */
  heading: number | null;
  /** Metres per second. */
  speed: number | null;
  /** Epoch milliseconds of the measurement, not of its arrival. */
  timestamp: number;
  mocked?: boolean;
}

export interface LocationPermission {
  status: 'granted' | 'denied' | 'undetermined';
  granted: boolean;
  canAskAgain: boolean;
  /** Android: "fine" or "coarse"; "none" without a permission. */
  precision: 'fine' | 'coarse' | 'none';
}

export type LocationAccuracy = 'low' | 'balanced' | 'high' | 'best' | 'navigation';

export interface WatchOptions {
  accuracy: LocationAccuracy;
  timeIntervalMs: number;
  distanceIntervalM: number;
}

export interface BackgroundUpdateOptions extends WatchOptions {
  /** How long fixes gather before the task gets them, while the app isn't in front. */
  deliveryIntervalMs: number;
  /** The notification of the Android foreground service that keeps GPS alive. */
  notificationTitle: string;
  notificationBody: string;
  notificationColor: string;
}

export interface GeocodedAddress {
  city: string | null;
  district: string | null;
  subregion: string | null;
  region: string | null;
  country: string | null;
  isoCountryCode: string | null;
  street: string | null;
  streetNumber: string | null;
  name: string | null;
  formattedAddress: string | null;
}
