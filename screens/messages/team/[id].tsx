export { ClubChat as default } from '@/components/messaging/ClubChat';
