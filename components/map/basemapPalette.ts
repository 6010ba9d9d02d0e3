/*
 * Holds the colours of the base map, one palette for each map style key. GRAPHITE is the full set;
 * the other two spread it first and then name what differs, so a change in GRAPHITE reaches them
 * wherever they have no colour of their own.
 */
import type { MapStyleKey } from '@/lib/map/mapStyles';

export interface BasemapPalette {
  water: string;
  /** The water's glow along the coast. */
  shore: string;
  /**
   * Also the halo of most names and the band under country borders, which blend into the ground
   * that way.
   */
  land: string;
  urban: string;
  river: string;
  region: string;
  border: string;
  railway: string;
  /** From main roads to small ones. */
  roads: readonly [string, string];
  roadEdge: string;
  text: string;
  quietText: string;
  waterText: string;
  mountainText: string;
}

const GRAPHITE: BasemapPalette = {
  water: '#0D161F',
  shore: '#21445A',
  land: '#23272D',
  urban: '#343A43',
  river: '#27495D',
  region: '#626A77',
  border: '#8A92A1',
  railway: '#48505B',
  roads: ['#7E8794', '#4F5661'],
  roadEdge: '#191C21',
  text: '#F4F5F7',
  quietText: '#A0A7B3',
  waterText: '#6C9CB8',
  mountainText: '#A89F8F',
};

/**
 * Border, text and water names stay those of GRAPHITE.
 */
const TERRAIN: BasemapPalette = {
  ...GRAPHITE,
  water: '#0B1A22',
  shore: '#1F4C5C',
  land: '#252A22',
  urban: '#3B3B31',
  river: '#28525F',
  region: '#666C5B',
  railway: '#4D5246',
  roads: ['#C48A48', '#6F6148'],
  roadEdge: '#1A1D16',
  quietText: '#A6AD97',
  mountainText: '#C4A97B',
};

const NATURE: BasemapPalette = {
  ...GRAPHITE,
  water: '#0A2536',
  shore: '#1A5570',
  land: '#2A3D29',
  urban: '#56564A',
  river: '#1E526A',
  region: '#6E7C63',
  railway: '#5C6152',
  roads: ['#E0D6B8', '#8A8970'],
  roadEdge: '#1B2619',
  quietText: '#C3CEB4',
  waterText: '#84B7CF',
  mountainText: '#DCCDA4',
};

/**
 * The Record type makes a new style key a compile error until it has a palette here.
 */
export const PALETTES: Readonly<Record<MapStyleKey, BasemapPalette>> = {
  streets: GRAPHITE,
  '3d': GRAPHITE,
  offroad: TERRAIN,
  exploration: TERRAIN,
  satellite: NATURE,
  hybrid: NATURE,
};
