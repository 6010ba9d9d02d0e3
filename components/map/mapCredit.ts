/** Whoever shows a picture of the map owes this line to those who made its data. */
export const MAP_CREDIT = '© Mapbox · © участники OpenStreetMap';
