import type { Page } from 'playwright-core';

/** Scrolls as after a strong flick, 120 points a frame, and returns how long the frames took. */
export function scroll(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const [list] = [...document.querySelectorAll('div')]
      .filter(({ scrollHeight, clientHeight }) => scrollHeight > 3 * clientHeight)
      .slice(-1);
    if (!list) throw new Error('The list does not scroll.');
    const frames: number[] = [];
    let last = performance.now();
    for (let frame = 0; frame < 600; frame += 1) {
      list.scrollTop += 120;
      const now = await new Promise<number>(requestAnimationFrame);
      frames.push(now - last);
      last = now;
    }
    return frames;
  });
}
