import type { Locator } from 'playwright-core';

/** Holds a button for as long as it takes: a busy machine may notice late that it is pressed. */
export async function holdUntil(button: Locator, isDone: () => Promise<unknown>): Promise<void> {
  const { mouse } = button.page();
  // Waits until the button stands still.
  await button.hover();
  await mouse.down();
  await isDone();
  await mouse.up();
}
