export { ClubSettings as default } from '@/components/clubs/ClubSettings';
