export { ModerationScreen as default } from '@/components/messaging/ModerationScreen';
