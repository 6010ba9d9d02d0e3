export { Clubs as default } from '@/components/clubs/Clubs';
