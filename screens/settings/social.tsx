export { SocialSettings as default } from '@/components/notifications/SocialSettings';
