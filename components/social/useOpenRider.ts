/*
 * Gives lists one shared way to push a rider's page.
 */
import { useRouter } from 'expo-router';

/** Opens a rider's page. */
export function useOpenRider(): (id: string) => void {
  const router = useRouter();
  return (id) => router.push({ pathname: '/rider/[id]', params: { id } });
}
