/*
 * Draws a preview of the files that wait in the composer. The first file decides the form: audio
 * gets a player with a prompt to listen before sending, and other files get a row of small tiles
 * with a count. An image tile resolves its own address, while a video tile shows only a word.
 */
import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MediaFile } from '@/lib/messaging/outbox';
import { useFileAddress } from '@/components/ui/useFileAddress';

import { AudioMessage } from '../media/AudioMessage';

const MOST_SHOWN = 3;

export function AttachedFiles({ files }: { files: readonly MediaFile[] }) {
  const [first] = files;
  // An empty list has no first file, so it falls through to the row and shows a count of 0.
  if (first?.kind === 'audio') {
    return (
      <>
        <Text style={TYPE.caption}>Прослушайте перед отправкой</Text>
        <AudioMessage uri={first.uri} />
      </>
    );
  }
  // Five files give three tiles, yet the text still says 5, since it counts the whole list.
  return (
    <View style={sheet.row}>
      {files.slice(0, MOST_SHOWN).map((file) => (
        <View key={file.id} style={sheet.thumbnail}>
          {file.kind === 'image' ? (
            <Thumbnail uri={file.uri} />
          ) : (
            <Text style={TYPE.caption}>Видео</Text>
          )}
        </View>
      ))}
      <Text style={TYPE.body}>{files.length} влож.</Text>
    </View>
  );
}

/**
 * A component of its own, because a hook can't be called inside the `map` callback above.
 */
function Thumbnail({ uri }: { uri: string }) {
  const address = useFileAddress(uri);
  return (
    <Image
      source={address}
      contentFit="cover"
      accessibilityLabel=""
      style={StyleSheet.absoluteFill}
    />
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  thumbnail: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.small,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
  },
});
