export { PlacesScreen as default } from '@/components/places/PlacesScreen';
