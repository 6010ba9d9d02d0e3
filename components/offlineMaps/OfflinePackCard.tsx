import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { ProgressBar } from '@/components/ui/ProgressBar';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatBytes, type OfflinePackSummary } from '@/lib/offlineMaps/packs';
import { regionDimensions } from '@/lib/offlineMaps/region';

const STATUS_TEXT = {
  pending: 'Загрузка не завершена',
  downloading: 'Скачивание',
  complete: 'Скачано',
  paused: 'На паузе',
  error: 'Не удалось проверить карту',
} as const;

interface OfflinePackCardProps {
  pack: OfflinePackSummary;
  /** Why its download has stopped. */
  failure?: string;
  /** The list could not be read again: what is known of the region may be old. */
  isStale: boolean;
  busy: boolean;
  onView: () => void;
  onPause: () => void;
  onResume: () => void;
  onDelete: () => void;
}

/** A region that is stored, or on its way. */
export function OfflinePackCard(props: OfflinePackCardProps) {
  const { pack, failure, isStale, busy, ...actions } = props;
  const { label, bounds, size, status } = pack;
  const isDone = status === 'complete' && !isStale;
  const isDownloading = status === 'downloading' && !failure;
  const progress = isDone ? null : pack.progress;
  const percent = Math.floor(progress ?? 0);
  const ownText = failure ? 'Ошибка загрузки' : STATUS_TEXT[status];
  const statusText = isStale ? 'Статус не проверен' : ownText;
  const sizeText =
    size === null
      ? 'Размер пока неизвестен'
      : `${isDone ? 'Размер' : 'Загружено'}: ${formatBytes(size)}`;
  return (
    <Card style={sheet.card}>
      <Text style={TYPE.title}>{label}</Text>
      <View style={sheet.status}>
        {isDone ? (
          <Icon name="check" size={20} color={COLORS.success} />
        ) : isDownloading ? (
          <ActivityIndicator size="small" color={COLORS.accent} />
        ) : null}
        <Text style={[TYPE.body, TABULAR]}>
          {progress === null ? statusText : `${statusText} · ${percent}%`}
        </Text>
      </View>
      {progress === null ? null : (
        <ProgressBar
          label={`Загрузка области ${label}`}
          progress={progress / 100}
          percent={percent}
          color={COLORS.accent}
        />
      )}
      <Text style={[TYPE.caption, TABULAR]}>
        {bounds ? `${sizeText} · ${regionDimensions(bounds)}` : sizeText}
      </Text>
      <ErrorText small text={failure} />
      <View style={sheet.actions}>
        {bounds ? <Action title="Показать область" onPress={actions.onView} /> : null}
        {isDone ? null : (
          <Action
            title={busy ? 'Подождите…' : isDownloading ? 'Пауза' : 'Продолжить'}
            disabled={busy}
            onPress={isDownloading ? actions.onPause : actions.onResume}
          />
        )}
        <Action
          title="Удалить"
          accessibilityLabel={`Удалить область ${label}`}
          disabled={busy}
          onPress={actions.onDelete}
        />
      </View>
    </Card>
  );
}

const sheet = StyleSheet.create({
  card: { gap: SPACE.s },
  status: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  actions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACE.xl },
});
