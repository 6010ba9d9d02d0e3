export { ClassifiedDetailScreen as default } from '@/components/classifieds/ClassifiedDetailScreen';
