export { SessionScreen as default } from '@/components/history/SessionScreen';
