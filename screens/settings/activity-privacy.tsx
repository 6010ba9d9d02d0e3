export { ActivityPrivacyScreen as default } from '@/components/social/ActivityPrivacyScreen';
