import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import { fetchSharedMedia, SHARED_MEDIA_PAGE } from '@/lib/messaging/sharedMedia';

import { MediaMessage } from './MediaMessage';

interface MediaGalleryProps {
  context: MessengerContext;
  onClose: () => void;
}

/** All photos, videos and voice messages of a conversation. */
export function MediaGallery({ context, onClose }: MediaGalleryProps) {
  const insets = useSafeAreaInsets();
  const pageEnd = usePageEnd();
  const { entries, loading, more, error, loadMore } = useSharedMedia(context);
  return (
    <OverlayModal label="Медиа чата" backdropColor={COLORS.background} onRequestClose={onClose}>
      <View accessibilityViewIsModal style={[sheet.screen, { paddingTop: insets.top + SPACE.s }]}>
        <View style={sheet.head}>
          <Text accessibilityRole="header" style={[TYPE.section, sheet.title]}>
            Медиа чата
          </Text>
          <Button title="Закрыть" kind="secondary" onPress={onClose} />
        </View>
        <FlatList
          data={entries}
          keyExtractor={({ id }) => id}
          initialNumToRender={4}
          windowSize={3}
          contentContainerStyle={[sheet.list, pageEnd]}
          ListHeaderComponent={<ErrorText text={error} />}
          ListEmptyComponent={
            <Text style={sheet.empty}>
              {loading ? 'Загружаем…' : 'Фото, видео и голосовых пока нет'}
            </Text>
          }
          ListFooterComponent={
            more ? (
              <Button
                title="Ещё вложения"
                kind="secondary"
                busy={loading}
                onPress={() => void loadMore()}
              />
            ) : null
          }
          renderItem={({ item }) => (
            <View style={sheet.entry}>
              <Text style={TYPE.caption}>
                {item.author.name} · {new Date(item.created_at).toLocaleDateString('ru-RU')}
              </Text>
              {item.attachments.map((attachment) => (
                <MediaMessage key={attachment.id} attachment={attachment} />
              ))}
            </View>
          )}
        />
      </View>
    </OverlayModal>
  );
}

function useSharedMedia({ kind, id }: MessengerContext) {
  const [entries, setEntries] = useState<MessengerMessage[]>([]);
  const [loading, setLoading] = useState(true);
  const [more, setMore] = useState(false);
  const [error, setError] = useState('');

  const take = (page: MessengerMessage[], shown: MessengerMessage[]) => {
    setEntries([...shown, ...page]);
    setMore(page.length === SHARED_MEDIA_PAGE);
  };
  const fail = () => setError('Не удалось загрузить вложения.');

  useEffect(() => {
    let isWanted = true;
    fetchSharedMedia({ kind, id })
      .then(
        (page) => isWanted && take(page, []),
        () => isWanted && fail(),
      )
      .finally(() => isWanted && setLoading(false));
    return () => {
      isWanted = false;
    };
  }, [kind, id]);

  const loadMore = async () => {
    if (loading) return;
    setLoading(true);
    await fetchSharedMedia({ kind, id }, entries.at(-1)?.seq).then(
      (page) => take(page, entries),
      fail,
    );
    setLoading(false);
  };
  return { entries, loading, more, error, loadMore };
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  head: { ...PAGE, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  title: { flex: 1 },
  list: { ...PAGE, gap: SPACE.l, paddingTop: SPACE.l },
  entry: { gap: SPACE.s },
  empty: { ...TYPE.body, textAlign: 'center', color: COLORS.textSecondary },
});
