export { EventChatScreen as default } from '@/components/messaging/EventChatScreen';
