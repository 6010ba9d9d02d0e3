/*
 * Draws an empty view whose test id carries the video's address.
 */
import { View } from 'react-native';

import type { VideoProps } from '@/lib/platform/video';

export function Video({ uri }: VideoProps) {
  return <View testID={`video ${uri}`} />;
}
