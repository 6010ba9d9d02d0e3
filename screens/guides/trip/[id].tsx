export { TripScreen as default } from '@/components/guides/TripScreen';
