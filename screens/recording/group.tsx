export { GroupScreen as default } from '@/components/recording/GroupScreen';
