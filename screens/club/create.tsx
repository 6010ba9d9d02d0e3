export { CreateClub as default } from '@/components/clubs/CreateClub';
