import { ScrollView, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/Notice';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import type { OfflinePackSummary } from '@/lib/offlineMaps/packs';
import type { OfflinePacks } from '@/lib/offlineMaps/useOfflinePacks';
import { STORES_MAPS } from '@/lib/platform/offlineMaps';

import { OfflinePackCard } from './OfflinePackCard';

type PackAction = (pack: OfflinePackSummary) => void;

interface OfflineManagerUIProps extends Pick<
  OfflinePacks,
  'packs' | 'loading' | 'error' | 'failures'
> {
  /** The region that is being changed. */
  busy: string | null;
  onDownloadRegion: () => void;
  onRefresh: () => void;
  onView: PackAction;
  onPause: PackAction;
  onResume: PackAction;
  onDelete: PackAction;
}

/** The list of the regions, and the way to a new one. */
export function OfflineManagerUI({
  packs,
  loading,
  error,
  failures,
  busy,
  onDownloadRegion,
  onRefresh,
  onView,
  onPause,
  onResume,
  onDelete,
}: OfflineManagerUIProps) {
  const pageEnd = usePageEnd();
  return (
    <View style={styles.screen}>
      <AppHeader title="Офлайн-карты" showBack showActions={false} />
      <ScrollView contentContainerStyle={[styles.content, pageEnd]}>
        <Text style={TYPE.body}>
          Сохраните карту перед поездкой, чтобы пользоваться ею без интернета.
        </Text>
        {STORES_MAPS ? null : (
          <Notice text="В браузере карты не сохраняются: список и загрузка здесь только для примера." />
        )}
        <Button title="Выбрать область на карте" icon="download" onPress={onDownloadRegion} />
        {error ? (
          <Notice
            icon="alert"
            tone="warning"
            text={error}
            action={{ title: 'Повторить проверку', onPress: onRefresh }}
          />
        ) : null}
        {loading ? <SkeletonCards count={2} /> : null}
        {packs.map((pack) => (
          <OfflinePackCard
            key={pack.name}
            pack={pack}
            failure={pack.status === 'complete' ? undefined : failures[pack.name]}
            isStale={error !== ''}
            busy={busy === pack.name}
            onView={() => onView(pack)}
            onPause={() => onPause(pack)}
            onResume={() => onResume(pack)}
            onDelete={() => onDelete(pack)}
          />
        ))}
        {packs.length > 0 ? (
          <Text style={TYPE.caption}>
            После удаления области место на телефоне освобождается не сразу.
          </Text>
        ) : null}
        {packs.length === 0 && !loading && !error ? (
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
