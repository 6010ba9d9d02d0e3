export { ExplorationScreen as default } from '@/components/exploration/ExplorationScreen';
