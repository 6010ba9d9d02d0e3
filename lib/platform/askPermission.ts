import { Platform } from 'react-native';

/**
 * Android takes the app out of the front whenever it is asked for a permission, even for one that it
 * has given: all that rests in the background would stop and start again. So it is asked only for
 * what is missing. A browser has no answer without a question.
 */
export async function askPermission<Answer extends { granted: boolean }>(
  look: () => Promise<Answer>,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const known = Platform.OS === 'web' ? null : await look();
  return known?.granted ? known : ask();
}
