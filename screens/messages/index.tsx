export { MessagesScreen as default } from '@/components/messaging/MessagesScreen';
