import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useExplorationStore, type ExplorationState } from '@/lib/exploration/explorationStore';

/** What a view needs of the explored land; null while none of it belongs to the signed-in account. */
export function useOwnExploration<Part>(read: (state: ExplorationState) => Part): Part | null {
  const identity = useSocialAuthIdentity();
  return useExplorationStore((state) =>
    identity && state.owner === identity ? read(state) : null,
  );
}
