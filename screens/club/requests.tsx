export { ClubRequests as default } from '@/components/clubs/ClubRequests';
