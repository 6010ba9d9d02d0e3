export { HealthDetailsScreen as default } from '@/components/health/HealthDetailsScreen';
