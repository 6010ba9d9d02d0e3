import { requireOptionalNativeModule } from 'expo';

/** The store's own question for a review; not every build has it. */
interface StoreReviewModule {
  init(): void;
  /** Whether the store would ask now. */
  requestReviewFlow(): Promise<boolean>;
  launchReviewFlow(): Promise<void>;
}

/** Answers what asks the rider, or null when the store doesn't want to. */
export async function prepareReview(): Promise<(() => Promise<void>) | null> {
  const store = requireOptionalNativeModule<StoreReviewModule>('RustoreReview');
  if (!store) return null;
  store.init();
  return (await store.requestReviewFlow()) ? () => store.launchReviewFlow() : null;
}
