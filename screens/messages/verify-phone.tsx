export { VerifyPhoneScreen as default } from '@/components/account/VerifyPhoneScreen';
