import recordingEmpty from '@/assets/map-markers/recording-empty.png';
import recordingHelmet from '@/assets/map-markers/recording-helmet.png';

/** The rider's own pictures on the map of a ride. */
export const RIDE_IMAGES = {
  'recording-helmet': recordingHelmet,
  'recording-empty': recordingEmpty,
};
