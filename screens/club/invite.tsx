export { InviteClub as default } from '@/components/clubs/InviteClub';
