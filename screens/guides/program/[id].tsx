export { ProgramScreen as default } from '@/components/guides/ProgramScreen';
