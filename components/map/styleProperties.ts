/*
 * The phone's SDK names style properties in one flat record (`lineColor`), the browser's map keeps
 * them apart as layout and paint (`line-color`).
 */

const PAINT_OF_SYMBOLS = /^(icon|text)-(opacity|color|halo-|translate)/;
const LAYOUT_OF_OTHERS = /^(visibility|line-(cap|join|miter-limit|round-limit)|\w+-sort-key)$/;

export interface StyleProperty {
  name: string;
  kind: 'layout' | 'paint';
  /** Undefined stands for the map's own choice. */
  value: unknown;
}

export function stylePropertiesOf(style: object): StyleProperty[] {
  const properties: StyleProperty[] = [];
  for (const [key, value] of Object.entries(style)) {
    const name = key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    // The browser's styles have no light that colours would have to be kept from.
    if (name.endsWith('-emissive-strength')) continue;
    const ofSymbols = /^(icon|text|symbol)-/.test(name);
    const paint = ofSymbols ? PAINT_OF_SYMBOLS.test(name) : !LAYOUT_OF_OTHERS.test(name);
    properties.push({ name, kind: paint ? 'paint' : 'layout', value });
  }
  return properties;
}
