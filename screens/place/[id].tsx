export { PlaceScreen as default } from '@/components/places/PlaceScreen';
