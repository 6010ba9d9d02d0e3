export { watchNative } from '@/lib/platform/watch.web';
