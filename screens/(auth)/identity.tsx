export { RiderIdentityScreen as default } from '@/components/account/RiderIdentityScreen';
