export { MapScreen as default } from '@/components/mapTab/MapScreen';
