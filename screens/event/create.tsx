export { CreateEventScreen as default } from '@/components/events/CreateEventScreen';
