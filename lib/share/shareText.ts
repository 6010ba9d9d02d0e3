/* Lengths count characters as riders see them: an emoji is one, not two. */

/** Unprintable characters would leave boxes in the picture. */
const SPACES = /[\s\u0085\u0000-\u001f]+/g;

/** On one line, cut to the limit with an ellipsis. */
export function shareText(text: string, limit: number): string {
  const characters = Array.from(text.replace(SPACES, ' ').trim());
  if (characters.length <= limit) return characters.join('');
  return `${characters.slice(0, limit - 1).join('')}…`;
}

/** On at most two lines, broken at a space or behind a hyphen where there is one. */
export function shareTextLines(text: string, width = 40): string[] {
  const fitted = shareText(text, 2 * width - 1);
  const characters = Array.from(fitted);
  if (characters.length <= width) return fitted ? [fitted] : [];
  const space = characters.lastIndexOf(' ', width);
  const behindHyphen = characters.lastIndexOf('-', width - 1) + 1;
  const end = Math.max(space, behindHyphen);
  const lineEnd = end > 0 ? end : width;
  return [
    characters.slice(0, lineEnd).join(''),
    shareText(characters.slice(lineEnd).join(''), width),
  ];
}
