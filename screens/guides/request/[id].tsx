export { RequestScreen as default } from '@/components/guides/RequestScreen';
