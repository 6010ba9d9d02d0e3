export { RulesScreen as default } from '@/components/messaging/RulesScreen';
