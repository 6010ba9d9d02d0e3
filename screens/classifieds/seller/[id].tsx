export { ClassifiedSellerScreen as default } from '@/components/classifieds/ClassifiedSellerScreen';
