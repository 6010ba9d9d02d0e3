export { RaceScreen as default } from '@/components/races/RaceScreen';
