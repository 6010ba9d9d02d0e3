export { EditClub as default } from '@/components/clubs/EditClub';
