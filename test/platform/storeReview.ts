import { onDevice } from '@/test/device';

const state = onDevice('storeReview', () => ({ asked: 0 }));

export async function prepareReview(): Promise<() => Promise<void>> {
  return async () => {
    state().asked += 1;
  };
}

/** How often the store has asked the rider. */
export function reviewsAsked(): number {
  return state().asked;
}
