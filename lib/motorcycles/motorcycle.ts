/**
 * Describes a motorcycle and derives what is shown of it: whose it is, its name and its engine
 * label. The kind of engine decides before the volume does, so an electric motorcycle is labelled
 * as such whatever its volume says.
 */
export type EngineKind = 'combustion' | 'electric';

export interface Motorcycle {
  id: string;
  profile_id: string;
  brand: string;
  model: string;
  engine_kind: EngineKind;
  /** Cubic centimetres; null for an electric motorcycle. */
  engine_cc: number | null;
  is_primary: boolean;
  photo_url: string | null;
  created_at: string;
}

export function ownMotorcycles(
  motorcycles: readonly Motorcycle[],
  accountId: string | null | undefined,
): Motorcycle[] {
  // Without an account the list is empty: no profile_id string equals null or undefined.
  return motorcycles.filter((motorcycle) => motorcycle.profile_id === accountId);
}

export function motorcycleName({ brand, model }: Pick<Motorcycle, 'brand' | 'model'>): string {
  return `${brand} ${model}`;
}

export function isElectricMotorcycle(
  motorcycle: Pick<Motorcycle, 'engine_kind'> | null | undefined,
): boolean {
  return motorcycle?.engine_kind === 'electric';
}

export function motorcycleEngineLabel(
  motorcycle: Pick<Motorcycle, 'engine_kind' | 'engine_cc'>,
): string {
  if (isElectricMotorcycle(motorcycle)) return 'Электро';
  // Zero counts as unknown just like null.
  return motorcycle.engine_cc ? `${motorcycle.engine_cc} см³` : 'Объём не указан';
}
