/*
 * Builds the sheet that explains how the map opens and holds the refresh and the consent
 * withdrawal. Passport hands over the data it has already derived, while busy, error, confirmation
 * and consent are read from useOwnExploration here. The notes in the middle appear only when their
 * condition holds, so the sheet is short when the figures are complete and confirmed.
 * HealthContribution is there only while consent is given, so it goes away once the consent is
 * read as withdrawn.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Sheet } from '@/components/ui/Sheet';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { refreshExploration } from '@/lib/exploration/exploration';
import { exploredKilometres } from '@/lib/exploration/figures';
import type {
  ExplorationCatalog,
  ExplorationPlace,
  ExplorationSnapshot,
  ExploredPlace,
} from '@/lib/exploration/records';

import { HealthContribution } from './HealthContribution';
import { useOwnExploration } from './useOwnExploration';

interface PassportDetailsProps {
  snapshot: ExplorationSnapshot | null;
  catalog: ExplorationCatalog;
  place: ExplorationPlace | undefined;
  /**
   * Undefined when nothing is recorded for the picked place; the figure is then worked out from 0
   * metres.
   */
  progress: ExploredPlace | undefined;
  /**
   * False while the total of cities is null, which brings up the note about the catalog check.
   */
  areAllCitiesKnown: boolean;
  onClose: () => void;
}

/** How the map opens, how sure its figures are, and what the rider can do about them. */
export function PassportDetails(props: PassportDetailsProps) {
  const { snapshot, catalog, place, progress, areAllCitiesKnown, onClose } = props;
  const isRefreshing = useOwnExploration(({ busy }) => busy) ?? false;
  const error = useOwnExploration((state) => state.error);
  // Left without a fallback, as null or undefined counts as unconfirmed. The note about
  // preliminary progress also needs a snapshot, so it doesn't show on an empty passport.
  const isConfirmed = useOwnExploration(({ confirmed }) => confirmed);
  const hasHealthConsent = useOwnExploration(({ healthConsent }) => healthConsent);
  // Two flags guard the button. This one covers a refresh started here and changes the label;
  // isRefreshing covers work started elsewhere, such as the load on opening the passport, and only
  // disables the button.
  const refresh = useOneAtATime();
  // The counts are tested with a ternary, not with &&. With 3 skipped records the note shows the
  // 3; with 0 the result is null, whereas && would hand a bare 0 to the sheet, and React Native
  // can't render that outside a Text.
  return (
    <Sheet
      title="Об исследовании"
      closeLabel="Закрыть настройки исследования"
      closesBeside={false}
      maxHeight={85}
      onClose={onClose}
    >
      <Button
        title={refresh.busy ? 'Обновляем…' : 'Обновить прогресс'}
        accessibilityLabel="Обновить прогресс исследований"
        icon="refresh"
        busy={refresh.busy}
        disabled={isRefreshing}
        onPress={() => void refresh.run(refreshExploration)}
      />
      <ErrorText urgent text={error} />
      <View style={sheet.section}>
        <Text accessibilityRole="header" style={TYPE.title}>
          Как открывается карта
        </Text>
        <Text style={TYPE.body}>
          Поездки открывают полосу по 100 м с каждой стороны маршрута. Повторный проезд не
          увеличивает площадь.
        </Text>
        <Text style={TYPE.body}>
          Город считается посещённым после 1 км пути внутри его границ. Посещение и процент открытой
          территории считаются отдельно.
        </Text>
      </View>
      {snapshot && !isConfirmed ? (
        <Text style={TYPE.caption}>
          Сохранённый прогресс предварительный. Сервер подтверждает награды после обработки истории.
        </Text>
      ) : null}
      {snapshot?.skipped ? (
        <Text style={TYPE.caption}>
          Без пригодного GPS-маршрута: {snapshot.skipped}. Для этих записей территория не
          рассчитана.
        </Text>
      ) : null}
      {snapshot?.catalogPending ? (
        <Text style={TYPE.caption}>
          Для {snapshot.catalogPending} активностей нужно обновить расчёт мест на устройстве, где
          они были записаны или импортированы.
        </Text>
      ) : null}
      {areAllCitiesKnown ? null : (
        <Text style={TYPE.caption}>Общее число городов появится после проверки каталога.</Text>
      )}
      {place ? (
        <Text style={TYPE.caption}>
          {place.name}: {exploredKilometres(progress?.meters ?? 0)} км внутри границы · версия{' '}
          {place.boundaryVersion}
        </Text>
      ) : null}
      {hasHealthConsent ? <HealthContribution /> : null}
      {catalog.attribution ? (
        <Text style={TYPE.caption}>
          {catalog.attribution} · каталог {catalog.version}
        </Text>
      ) : null}
    </Sheet>
  );
}

const sheet = StyleSheet.create({ section: { gap: SPACE.s, marginTop: SPACE.s } });
