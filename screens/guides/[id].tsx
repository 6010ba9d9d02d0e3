export { GuideProfile as default } from '@/components/guides/GuideProfile';
