/*
 * Reads the two tab-separated tables of the search into typed records. `readTable` turns each line
 * into a function from column name to cell, so the header decides where a value stands and columns
 * may change places. The numbers are merely converted here; their limits are checked later, on the
 * finished rows.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

const FOLDER = path.join(__dirname, '../../assets/search/source');

export interface SourceRegion {
  /** ISO 3166-2; its first two letters are the country's code. */
  code: string;
  name: string;
  aliases: string[];
  bounds: [west: number, south: number, east: number, north: number];
  lat: number;
  lon: number;
}

export interface SourcePlace {
  id: number;
  name: string;
  aliases: string[];
  /** Names of the past: found by them, but behind places that bear such a name today. */
  former: string[];
  lat: number;
  lon: number;
  /**
   * The `code` of a `SourceRegion`.
   */
  region: string;
  /** 0 where nobody knows. */
  population: number;
}

type Row = (column: string) => string;

function readTable(file: string): Row[] {
  const [header = '', ...lines] = readFileSync(path.join(FOLDER, file), 'utf8')
    .trimEnd()
    .split('\n');
  const columns = header.split('\t');
  return lines.map((line) => {
    const cells = line.split('\t');
    return (column) => {
      // An unknown column has index -1 and a short line lacks the cell: both give undefined and
      // the same error. An empty cell passes.
      const cell = cells[columns.indexOf(column)];
      if (cell === undefined) throw new Error(`${file}: no column "${column}" in "${line}"`);
      return cell;
    };
  });
}

/**
 * Dropping empty parts makes an empty cell an empty list.
 */
const list = (cell: string) => cell.split('|').filter(Boolean);

export function readRegions(): SourceRegion[] {
  return readTable('regions.tsv').map((row) => ({
    code: row('code'),
    name: row('name'),
    aliases: list(row('aliases')),
    bounds: [+row('west'), +row('south'), +row('east'), +row('north')],
    lat: +row('lat'),
    lon: +row('lon'),
  }));
}

/**
 * The plus sign turns an empty population into 0, and text that is no number into NaN, which
 * `checkRows` refuses.
 */
export function readPlaces(): SourcePlace[] {
  return readTable('cities.tsv').map((row) => ({
    id: +row('id'),
    name: row('name'),
    aliases: list(row('aliases')),
    former: list(row('former')),
    lat: +row('lat'),
    lon: +row('lon'),
    region: row('region'),
    population: +row('population'),
  }));
}
