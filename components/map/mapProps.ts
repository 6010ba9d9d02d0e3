import type { Feature, FeatureCollection, Geometry, Point } from 'geojson';
import type { ReactElement, ReactNode, Ref } from 'react';
import type { ImageSourcePropType, StyleProp, ViewStyle } from 'react-native';

import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';
import type { MapPadding } from '@/lib/map/mapLayout';

import type {
  CircleLayerStyle,
  Expression,
  FillLayerStyle,
  LineLayerStyle,
  SymbolLayerStyle,
} from './mapStyle';

/** What the camera shows now. */
export interface MapState {
  properties: {
    center: Coordinate;
    bounds: MapBounds;
    zoom: number;
    heading: number;
    pitch: number;
  };
  /** Whether the rider's own fingers move the camera. */
  gestures: { isGestureActive: boolean };
}

/** Distances from two neighbouring edges of the map. */
export type OrnamentPosition =
  | { bottom: number; left: number }
  | { bottom: number; right: number }
  | { top: number; left: number }
  | { top: number; right: number };

export interface MapViewRef {
  /** A picture of the map as it is now, as a PNG data URI, as sharp as a phone's screen. */
  takeSnap(): Promise<string>;
}

export interface MapViewProps {
  ref?: Ref<MapViewRef>;
  /** One of `STYLE_URLS`. */
  styleURL: string;
  projection?: 'mercator' | 'globe';
  scrollEnabled?: boolean;
  zoomEnabled?: boolean;
  rotateEnabled?: boolean;
  pitchEnabled?: boolean;
  /** One finger scrolls the page in which the map lies, two move the map. */
  scrollsPage?: boolean;
  /** On the phone, a page that scrolls around the map leaves the map's gestures alone. */
  requestDisallowInterceptTouchEvent?: boolean;
  /** Off only where the same credit stands beside the map. */
  attributionEnabled?: boolean;
  attributionPosition?: OrnamentPosition;
  logoEnabled?: boolean;
  logoPosition?: OrnamentPosition;
  style?: StyleProp<ViewStyle>;
  testID?: string;
  accessibilityLabel?: string;
  pointerEvents?: 'auto' | 'none';
  /** A tap that no source with an `onPress` of its own has taken. */
  onPress?: (feature: Feature<Point>) => void;
  onLongPress?: (feature: Feature<Point>) => void;
  /** Many times a second while the camera moves. */
  onCameraChanged?: (state: MapState) => void;
  /** Once the camera rests and all that it shows is drawn. */
  onMapIdle?: (state: MapState) => void;
  onDidFinishLoadingStyle?: () => void;
  onDidFinishLoadingMap?: () => void;
  onMapLoadingError?: () => void;
  /** A frame is on the screen in which nothing is missing any more. */
  onDidFinishRenderingFrameFully?: () => void;
  onTouchStart?: () => void;
  onTouchEnd?: () => void;
  onTouchCancel?: () => void;
  children?: ReactNode;
}

/** Where the camera is to go. What is left out stays as it is. */
export interface CameraStop {
  centerCoordinate?: Coordinate;
  zoomLevel?: number;
  /** In place of a centre and a zoom: all of this area within the padding. */
  bounds?: MapBounds;
  heading?: number;
  pitch?: number;
  padding?: MapPadding;
  /** Milliseconds; 0, the default, jumps. */
  animationDuration?: number;
  animationMode?: 'easeTo' | 'flyTo' | 'linearTo';
}

export interface CameraRef {
  setCamera(stop: CameraStop): void;
  /** `padding` as one number, [vertical, horizontal] or [top, right, bottom, left]. */
  fitBounds(
    ne: Coordinate,
    sw: Coordinate,
    padding?: number | number[],
    animationDuration?: number,
  ): void;
}

export interface CameraProps extends CameraStop {
  ref?: Ref<CameraRef>;
  /** Where the map opens; later changes are ignored. */
  defaultSettings?: CameraStop;
  minZoomLevel?: number;
  maxZoomLevel?: number;
  /** Keeps the device's position in sight until the rider moves the map. */
  followUserLocation?: boolean;
  /** "course" also turns the map into the direction of travel. */
  followUserMode?: 'normal' | 'course';
  followZoomLevel?: number;
  followPitch?: number;
  followPadding?: MapPadding;
  onUserTrackingModeChange?: (tracking: { followUserLocation: boolean }) => void;
}

export type Shape = Geometry | Feature | FeatureCollection;

export interface ShapePressEvent {
  /** Topmost first. */
  features: Feature[];
  coordinates: { latitude: number; longitude: number };
}

export interface ShapeSourceRef {
  /** The zoom at which the cluster breaks up. */
  getClusterExpansionZoom(cluster: Feature): Promise<number>;
  getClusterLeaves(cluster: Feature, limit: number, offset: number): Promise<FeatureCollection>;
}

export interface ShapeSourceProps {
  ref?: Ref<ShapeSourceRef>;
  id: string;
  /** The map reads it again only when this is another object than before. */
  shape: Shape;
  /** The cluster settings hold from the source's first moment on; later changes are ignored. */
  cluster?: boolean;
  clusterRadius?: number;
  clusterMaxZoomLevel?: number;
  maxZoomLevel?: number;
  /** How much the map may simplify lines: 0.375 when left out, 0 for none. */
  tolerance?: number;
  hitbox?: { width: number; height: number };
  onPress?: (event: ShapePressEvent) => void;
  children?: ReactNode;
}

interface LayerProps {
  id: string;
  /** Changes a layer that the map's style brings along, in place of adding one. */
  existing?: boolean;
  filter?: Expression;
  /** Shown from this zoom on … */
  minZoomLevel?: number;
  /** … and hidden from this one on. */
  maxZoomLevel?: number;
  /** Directly above this layer of the map's style; otherwise in the order of the children. */
  aboveLayerID?: string;
  /** The storey of a style that has some, such as "top". */
  slot?: 'bottom' | 'middle' | 'top';
}

export interface LineLayerProps extends LayerProps {
  style?: LineLayerStyle;
}
export interface FillLayerProps extends LayerProps {
  style?: FillLayerStyle;
}
export interface CircleLayerProps extends LayerProps {
  style?: CircleLayerStyle;
}
export interface SymbolLayerProps extends LayerProps {
  style?: SymbolLayerStyle;
}

export interface ImagesProps {
  /** Pictures for `iconImage`, by name: a `require` or `{ uri }`. */
  images: Record<string, ImageSourcePropType>;
}

export interface MarkerViewProps {
  coordinate: Coordinate;
  /** The point of the view that stands on the coordinate: (0, 0) top left, (1, 1) bottom right. */
  anchor?: { x: number; y: number };
  /** Whether it stays when it covers another marker view. */
  allowOverlap?: boolean;
  allowOverlapWithPuck?: boolean;
  children: ReactElement;
}

/** A marker that is drawn once as a picture, and that the rider may drag. */
export interface PointAnnotationProps {
  id: string;
  coordinate: Coordinate;
  anchor?: { x: number; y: number };
  draggable?: boolean;
  onDragEnd?: (feature: Feature<Point>) => void;
  children: ReactElement;
}

export interface LocationPuckProps {
  /** What the puck turns with: where the phone points, or where it moves. */
  puckBearing?: 'heading' | 'course';
  puckBearingEnabled?: boolean;
  /** Names of registered images; a plain dot without them. */
  topImage?: string;
  bearingImage?: string;
  shadowImage?: string;
  /** In device pixels: multiply by the screen's pixel ratio. */
  scale?: number;
}

export interface StyleImportProps {
  id: string;
  existing: true;
  config: Record<string, string | boolean>;
}
