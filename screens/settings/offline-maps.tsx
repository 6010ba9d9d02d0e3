export { OfflineMapsScreen as default } from '@/components/map/OfflineMapsScreen';
