export { FavoritesScreen as default } from '@/components/classifieds/FavoritesScreen';
