export { Catalog as default } from '@/components/guides/Catalog';
