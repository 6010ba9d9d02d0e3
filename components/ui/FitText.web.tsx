import { useEffect, useLayoutEffect, useRef } from 'react';
import { StyleSheet, Text } from 'react-native';

import type { FitTextProps } from './FitText.types';

/** To the fraction of a pixel: half a pixel too much already cuts the end off. */
function widthsOf(element: HTMLElement): { text: number; room: number } {
  const text = document.createRange();
  text.selectNodeContents(element);
  return {
    text: text.getBoundingClientRect().width,
    room: element.getBoundingClientRect().width,
  };
}

function fit(element: HTMLElement, fullSize: number | undefined, leastScale: number): void {
  // A size that was computed stands in the same place as the smaller one from here.
  element.style.fontSize = fullSize ? `${fullSize}px` : '';
  const sizeOf = (part: HTMLElement) => parseFloat(getComputedStyle(part).fontSize);
  const parts = [{ part: element, size: sizeOf(element) }];
  for (const part of element.querySelectorAll<HTMLElement>('*')) {
    part.dataset.fullSize ??= String(sizeOf(part));
    parts.push({ part, size: Number(part.dataset.fullSize) });
  }
  const draw = (scale: number) => {
    for (const { part, size } of parts) part.style.fontSize = `${size * scale}px`;
    return widthsOf(element);
  };
  let scale = 1;
  let widths = draw(scale);
  // Small letters don't shrink evenly, so one step may not be enough.
  while (widths.text > widths.room && scale > leastScale) {
    scale = Math.max(leastScale, Math.min((scale * widths.room) / widths.text, scale - 0.02));
    widths = draw(scale);
  }
}

/** The browser only knows how to cut text off: what doesn't fit is measured and made smaller. */
export function FitText({ minimumFontScale = 0.6, ...props }: FitTextProps) {
  const text = useRef<Text>(null);
  const { fontSize } = StyleSheet.flatten(props.style) ?? {};
  // After every render, since the text may be another one.
  useLayoutEffect(() => fit(text.current as unknown as HTMLElement, fontSize, minimumFontScale));
  useEffect(() => {
    const element = text.current as unknown as HTMLElement;
    const observer = new ResizeObserver(() => fit(element, fontSize, minimumFontScale));
    // What appears beside the text takes some of its room, and none from the parent.
    observer.observe(element);
    if (element.parentElement) observer.observe(element.parentElement);
    return () => observer.disconnect();
  }, [fontSize, minimumFontScale]);
  return <Text ref={text} numberOfLines={1} {...props} />;
}
