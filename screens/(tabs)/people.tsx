export { PeopleScreen as default } from '@/components/social/PeopleScreen';
