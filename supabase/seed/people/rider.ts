export interface SeedRider {
  name: string;
  startNumber: string | null;
  /** As the app's own search names them, or a village that it doesn't know. */
  place: readonly [city: string, region: string];
  experience: 'beginner' | 'intermediate' | 'advanced';
  disciplines: readonly ('enduro' | 'mx')[];
  motorcycle: readonly [brand: string, model: string, cc: number] | null;
  pace: string | null;
  bio: string | null;
}
