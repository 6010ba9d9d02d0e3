export { MineScreen as default } from '@/components/classifieds/MineScreen';
