export { ClubMembers as default } from '@/components/clubs/ClubMembers';
