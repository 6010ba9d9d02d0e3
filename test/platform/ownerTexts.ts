export { ownerTexts } from '@/lib/platform/ownerTexts.web';
