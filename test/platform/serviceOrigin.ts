/** Nobody listens there: a test reaches its own backend or none, also while the app runs beside it. */
export const defaultServiceOrigin = () => 'http://localhost:1';
