import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useCatalogs, type CatalogKind } from '@/lib/catalogs/catalogVersion';
import { COLORS } from '@/lib/config/palette';

interface CatalogUpdateNoticeProps {
  kind: CatalogKind;
  /** On a screen that is refreshed by pulling it down. */
  inline?: boolean;
}

/** Says that a list on the screen may be out of date; nothing while it is not. */
export function CatalogUpdateNotice({ kind, inline = false }: CatalogUpdateNoticeProps) {
  const refreshing = useCatalogs((state) => state.refreshing);
  // A race whose town can't be placed is as much out of date.
  const message = useCatalogs(
    ({ errors }) => errors[kind] || (kind === 'races' && errors.race_locations),
  );
  if (!message) return null;
  return (
    <View accessibilityRole="alert" style={sheet.notice}>
      <Text style={sheet.message}>{message}</Text>
      {inline ? null : (
        <Action
          title={refreshing ? 'Обновляем…' : 'Повторить обновление'}
          disabled={refreshing}
          onPress={retry}
        />
      )}
    </View>
  );
}

/** The refresh knows all catalogs: a form with this notice shouldn't load them. */
function retry(): void {
  import('@/lib/catalogs/refreshCatalogs')
    .then(({ refreshCatalogs }) => refreshCatalogs(true))
    .catch(() => undefined);
}

const sheet = StyleSheet.create({
  notice: {
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  message: { ...TYPE.body, paddingVertical: SPACE.m, color: COLORS.warning },
});
