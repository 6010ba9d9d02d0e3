import { useGeoBroadcast } from '@/lib/recording/geoBroadcast';
import { clockText } from '@/lib/time/clockText';

/** Who sees the rider on the map, in a few words, and whether anybody does. */
export function useVisibility(): { text: string; isShown: boolean } {
  const { audience, expiresAt, pendingOff } = useGeoBroadcast();
  const isShown = audience !== 'off';
  if (pendingOff) return { text: 'Скрываем позицию…', isShown };
  if (!isShown) return { text: 'Вы скрыты', isShown };
  const viewers = audience === 'friends' ? 'Видят друзья' : 'Видят все райдеры';
  return { text: expiresAt ? `${viewers} · до ${clockText(expiresAt)}` : viewers, isShown };
}
