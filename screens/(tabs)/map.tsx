export { MapScreen as default } from '@/components/map/tab/MapScreen';
