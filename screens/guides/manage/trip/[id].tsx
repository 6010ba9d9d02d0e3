export { TripEditor as default } from '@/components/guides/TripEditor';
