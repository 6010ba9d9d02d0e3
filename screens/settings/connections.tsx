export { ConnectionsScreen as default } from '@/components/social/ConnectionsScreen';
