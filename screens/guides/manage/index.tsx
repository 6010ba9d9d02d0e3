export { DashboardScreen as default } from '@/components/guides/DashboardScreen';
