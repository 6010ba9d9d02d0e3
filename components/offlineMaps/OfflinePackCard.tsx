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
  error: 'Ошибка загрузки',
} as const;

interface OfflinePackCardProps {
  pack: OfflinePackSummary;
  /** The list could not be read again: what is known of the region may be old. */
  isStale: boolean;
  busy: boolean;
  onView: () => void;
  onPause: () => void;
  onResume: () => void;
  onDelete: () => void;
}

/** A region that is stored, or on its way. */
export function OfflinePackCard({ pack, isStale, busy, ...actions }: OfflinePackCardProps) {
  const { label, bounds, size, status } = pack;
  const isDone = status === 'complete' && !isStale;
  const progress = isDone ? null : pack.progress;
  const percent = Math.floor(progress ?? 0);
  const statusText = isStale ? 'Статус не проверен' : STATUS_TEXT[status];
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
        ) : status === 'downloading' ? (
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
      {status === 'error' ? (
        <ErrorText
          small
          text="Скачивание прервано. Проверьте интернет и свободное место, затем продолжите загрузку."
        />
      ) : null}
      <View style={sheet.actions}>
        {bounds ? <Action title="Показать область" onPress={actions.onView} /> : null}
        {isDone ? null : (
          <Action
            title={busy ? 'Подождите…' : status === 'downloading' ? 'Пауза' : 'Продолжить'}
            disabled={busy}
            onPress={status === 'downloading' ? actions.onPause : actions.onResume}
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
