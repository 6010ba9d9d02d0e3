import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/Notice';
import { SPACE } from '@/components/ui/tokens';
import { useCatalogs, type CatalogKind } from '@/lib/catalogs/catalogVersion';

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
      <Notice icon="offline" tone="warning" text={message} />
      {inline ? null : (
        <Button
          title={refreshing ? 'Обновляем…' : 'Повторить обновление'}
          icon="refresh"
          kind="secondary"
          busy={refreshing}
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

const sheet = StyleSheet.create({ notice: { gap: SPACE.s } });
