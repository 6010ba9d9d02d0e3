export { GoScreen as default } from '@/components/recording/GoScreen';
