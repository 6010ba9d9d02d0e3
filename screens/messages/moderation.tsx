export { ModerationScreen as default } from '@/components/safety/ModerationScreen';
