import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { AppHeader } from '@/components/header/AppHeader';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/Notice';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useQuery } from '@/lib/backend/useQuery';
import {
  deleteOfflinePack,
  downloadRegion,
  pauseDownload,
  resumeDownload,
} from '@/lib/offlineMaps/downloads';
import {
  getOfflinePacks,
  type OfflinePackMetadata,
  type OfflinePackSummary,
} from '@/lib/offlineMaps/packs';
import { showAlert } from '@/lib/platform/alerts';
import { randomUuid } from '@/lib/platform/crypto';
import { STORES_MAPS } from '@/lib/platform/offlineMaps';

import { OfflinePackCard } from './OfflinePackCard';
import { OfflineRegionPicker } from './OfflineRegionPicker';
import { OfflineRegionPreview } from './OfflineRegionPreview';

const POLL_MS = 2000;

/** The regions of the map that this phone has for places without a network. */
export function OfflineMapsScreen() {
  const insets = useSafeAreaInsets();
  const packs = useQuery('offline-maps', getOfflinePacks, { everyMs: POLL_MS });
  const [picking, setPicking] = useState(false);
  const [viewed, setViewed] = useState<OfflinePackSummary | null>(null);
  const [changed, setChanged] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();

  const download = async (metadata: OfflinePackMetadata) => {
    const { bounds, minZoom, maxZoom, styleURL } = metadata;
    await downloadRegion({
      name: `velq-${randomUuid()}`,
      styleURL,
      bounds: [bounds.ne, bounds.sw],
      minZoom,
      maxZoom,
      metadata: { ...metadata },
    });
    setPicking(false);
    void packs.reload();
  };
  const change = ({ name }: OfflinePackSummary, action: (name: string) => Promise<void>) =>
    void run(async () => {
      setChanged(name);
      try {
        await action(name);
      } catch {
        showAlert(
          'Действие не выполнено',
          'Не удалось изменить сохранённую карту. Повторите попытку.',
        );
      }
      await packs.reload();
    });
  const askToDelete = (pack: OfflinePackSummary) =>
    showAlert('Удалить область?', `Карта «${pack.label}» будет удалена с телефона.`, [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Удалить', style: 'destructive', onPress: () => change(pack, deleteOfflinePack) },
    ]);

  if (picking) {
    return <OfflineRegionPicker onClose={() => setPicking(false)} onConfirm={download} />;
  }
  if (viewed?.bounds) {
    const { label, bounds, styleURL } = viewed;
    const shown = { label, bounds, styleURL };
    return <OfflineRegionPreview {...shown} onClose={() => setViewed(null)} />;
  }
  return (
    <View style={styles.screen}>
      <AppHeader title="Офлайн-карты" showBack showActions={false} />
      <ScrollView
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + SPACE.xl }]}
      >
        <Text style={TYPE.body}>
          Сохраните карту перед поездкой, чтобы пользоваться ею без интернета.
        </Text>
        {STORES_MAPS ? null : (
          <Notice text="В браузере карты не сохраняются: список и загрузка здесь только для примера." />
        )}
        <Button title="Выбрать область на карте" icon="download" onPress={() => setPicking(true)} />
        {packs.error ? (
          <Notice
            icon="alert"
            tone="warning"
            text="Не удалось прочитать сохранённые карты. Повторите проверку."
            action={{ title: 'Повторить проверку', onPress: () => void packs.reload() }}
          />
        ) : null}
        {packs.isLoading ? <SkeletonCards count={2} /> : null}
        {packs.data?.map((pack) => (
          <OfflinePackCard
            key={pack.name}
            pack={pack}
            isStale={packs.isStale}
            busy={busy && changed === pack.name}
            onView={() => setViewed(pack)}
            onPause={() => change(pack, pauseDownload)}
            onResume={() => change(pack, resumeDownload)}
            onDelete={() => askToDelete(pack)}
          />
        ))}
        {packs.data?.length ? (
          <Text style={TYPE.caption}>
            После удаления области место на телефоне освобождается не сразу.
          </Text>
        ) : null}
        {packs.data?.length === 0 && !packs.error ? (
          <EmptyState
            icon="map"
            title="Пока нет сохранённых областей."
            text="Выберите первую на карте."
          />
        ) : null}
      </ScrollView>
    </View>
  );
}
