export { ClassifiedsTab as default } from '@/components/classifieds/ClassifiedsTab';
