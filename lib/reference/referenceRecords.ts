export interface MotorcycleModel {
  name: string;
  aliases?: string[];
  /** Cubic centimetres as the maker states them; fractions occur. */
  displacementCc?: number;
  engineKind?: 'combustion' | 'electric';
  sourceUrl?: string;
  sourceNote?: string;
  /** The model year of the catalog figures. */
  sourceYear?: number;
}

export interface MotorcycleBrand {
  id: string;
  name: string;
  aliases: string[];
  models: MotorcycleModel[];
}

export type EngineType = '2T' | '4T';

export interface TemplateTask {
  id: string;
  title: string;
  interval: number;
  /** Engine hours or calendar months. */
  unit: 'hours' | 'months';
}

export interface MaintenanceTemplate {
  id: '2t' | '4t';
  engineType: EngineType;
  source: { notice: string };
  tasks: TemplateTask[];
}

/** Where one race's announcement puts that race. */
export interface RacePin {
  id: string;
  kind: 'pin';
  raceId: string;
  source_url: string;
  source_hash: string;
  latitude: number;
  longitude: number;
}

/** A town in which races are held. */
export interface RaceLocality {
  id: string;
  kind: 'locality';
  city: string;
  region: string | null;
  coordinates: {
    latitude: number;
    longitude: number;
    precision: 'locality';
    source_url: string;
  };
}

export type RaceLocation = RacePin | RaceLocality;

export interface ReferenceLists {
  motorcycles: MotorcycleBrand[];
  maintenance: MaintenanceTemplate[];
  race_locations: RaceLocation[];
}

export type ReferenceKind = keyof ReferenceLists;
