/*
 * What a layer may be told to look like: the part of the style language that the phone's and the
 * browser's map library both understand, under the names of the phone's.
 */

/** A rule that the map works out for each feature or zoom, such as `['get', 'color']`. */
export type Expression = [string, ...unknown[]];
export type StyleValue<Value> = Value | Expression;

interface AnyLayerStyle {
  visibility?: 'visible' | 'none';
}

export interface LineLayerStyle extends AnyLayerStyle {
  lineColor?: StyleValue<string>;
  lineWidth?: StyleValue<number>;
  lineOpacity?: StyleValue<number>;
  lineBlur?: StyleValue<number>;
  lineCap?: StyleValue<'butt' | 'round' | 'square'>;
  lineJoin?: StyleValue<'bevel' | 'round' | 'miter'>;
  lineDasharray?: number[];
  lineSortKey?: StyleValue<number>;
  /** 1 keeps the colour at night; the browser's styles have no light and ignore it. */
  lineEmissiveStrength?: StyleValue<number>;
}

export interface FillLayerStyle extends AnyLayerStyle {
  fillColor?: StyleValue<string>;
  fillOpacity?: StyleValue<number>;
  fillOutlineColor?: StyleValue<string>;
  fillAntialias?: boolean;
  fillEmissiveStrength?: StyleValue<number>;
}

export interface CircleLayerStyle extends AnyLayerStyle {
  circleRadius?: StyleValue<number>;
  circleColor?: StyleValue<string>;
  circleOpacity?: StyleValue<number>;
  circleBlur?: StyleValue<number>;
  circleStrokeColor?: StyleValue<string>;
  circleStrokeWidth?: StyleValue<number>;
  circleStrokeOpacity?: StyleValue<number>;
  circlePitchAlignment?: 'map' | 'viewport';
  circleSortKey?: StyleValue<number>;
  circleEmissiveStrength?: StyleValue<number>;
}

type Anchor =
  | 'center'
  | 'left'
  | 'right'
  | 'top'
  | 'bottom'
  | 'top-left'
  | 'top-right'
  | 'bottom-left'
  | 'bottom-right';

export interface SymbolLayerStyle extends AnyLayerStyle {
  symbolPlacement?: 'point' | 'line';
  symbolSortKey?: StyleValue<number>;
  symbolZOrder?: 'auto' | 'viewport-y' | 'source';
  /** The name under which `Images` registered the picture. */
  iconImage?: StyleValue<string>;
  iconSize?: StyleValue<number>;
  iconAnchor?: StyleValue<Anchor>;
  iconOffset?: StyleValue<number[]>;
  iconOpacity?: StyleValue<number>;
  iconColor?: StyleValue<string>;
  iconRotate?: StyleValue<number>;
  iconPadding?: number;
  iconAllowOverlap?: boolean;
  iconIgnorePlacement?: boolean;
  iconOptional?: boolean;
  iconRotationAlignment?: 'map' | 'viewport' | 'auto';
  iconPitchAlignment?: 'map' | 'viewport' | 'auto';
  iconEmissiveStrength?: StyleValue<number>;
  textField?: StyleValue<string>;
  textSize?: StyleValue<number>;
  textColor?: StyleValue<string>;
  textOpacity?: StyleValue<number>;
  textHaloColor?: StyleValue<string>;
  textHaloWidth?: StyleValue<number>;
  textAnchor?: StyleValue<Anchor>;
  textOffset?: StyleValue<number[]>;
  textMaxWidth?: StyleValue<number>;
  textPadding?: number;
  textAllowOverlap?: boolean;
  textIgnorePlacement?: boolean;
  textOptional?: boolean;
  textEmissiveStrength?: StyleValue<number>;
}
