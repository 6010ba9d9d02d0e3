export { OnboardingScreen as default } from '@/components/account/OnboardingScreen';
