export { ActiveRideScreen as default } from '@/components/recording/ActiveRideScreen';
