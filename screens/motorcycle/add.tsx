export { AddMotorcycleScreen as default } from '@/components/garage/AddMotorcycleScreen';
