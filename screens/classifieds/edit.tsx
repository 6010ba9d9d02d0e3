export { ListingEditorScreen as default } from '@/components/classifieds/ListingEditorScreen';
