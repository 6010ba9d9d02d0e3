/** Explored land and the visited cities, on maps and wherever their figures stand. */
export const OPEN_LAND = '#8EECCA';
/** The place that the rider has picked. */
export const PICKED_PLACE = '#FFD580';
