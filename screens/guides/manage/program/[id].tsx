export { ProgramEditor as default } from '@/components/guides/ProgramEditor';
