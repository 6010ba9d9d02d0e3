export { RideSearchScreen as default } from '@/components/social/RideSearchScreen';
