/** Decides when the rider is asked to review the app. It never asks yet. */
export const appReview = {
  async initialize(): Promise<void> {},
};
