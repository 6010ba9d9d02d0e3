export { RiderScreen as default } from '@/components/social/RiderScreen';
