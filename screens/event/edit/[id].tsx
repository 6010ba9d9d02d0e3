export { EditEventScreen as default } from '@/components/events/EditEventScreen';
