export { ClubPage as default } from '@/components/clubs/ClubPage';
