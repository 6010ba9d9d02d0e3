export { ConversationScreen as default } from '@/components/messaging/ConversationScreen';
