export { HealthScreen as default } from '@/components/health/HealthScreen';
