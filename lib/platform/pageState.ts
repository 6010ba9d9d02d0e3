import { useState } from 'react';

/** State that outlives a reload of the page, which a phone doesn't know. */
export function usePageState<T>(_key: string, initial: T) {
  return useState(initial);
}

/** Forgets all states whose keys begin so. */
export function forgetPageState(_prefix: string): void {}
