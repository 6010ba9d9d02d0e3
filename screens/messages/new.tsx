export { NewMessageScreen as default } from '@/components/messaging/NewMessageScreen';
