/** Whoever shows the map, or a picture of it, owes this line to those who made its data. */
export const MAP_CREDIT = '© участники OpenStreetMap · GeoNames · Natural Earth';
