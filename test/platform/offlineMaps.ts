export * from '@/lib/platform/offlineMaps.web';
