export { RulesScreen as default } from '@/components/safety/RulesScreen';
