export { OfflineMapsScreen as default } from '@/components/offlineMaps/OfflineMapsScreen';
