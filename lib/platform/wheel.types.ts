/** How far a mouse wheel was turned over a view, and where in it. */
export interface WheelTurn {
  deltaY: number;
  x: number;
  y: number;
}
