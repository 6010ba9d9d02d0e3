export { LegacyGuideModeration as default } from '@/components/guides/LegacyGuideModeration';
