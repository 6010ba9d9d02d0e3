export { GarageScreen as default } from '@/components/garage/GarageScreen';
