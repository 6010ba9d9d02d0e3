export { RideInvitationScreen as default } from '@/components/recording/RideInvitationScreen';
