export { ProfileEditor as default } from '@/components/guides/ProfileEditor';
