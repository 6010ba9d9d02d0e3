export { SessionScreen as default } from '@/components/session/SessionScreen';
