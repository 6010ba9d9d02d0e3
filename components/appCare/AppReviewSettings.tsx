/*
 * Offers a settings row that opens the app's store page and is disabled while that is under way.
 */
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { showAlert } from '@/lib/platform/alerts';
import { appReview } from '@/lib/review/appReview';

const TITLE = 'Оценить приложение';

/** The way to the app's page in the store. */
export function AppReviewSettings() {
  const { busy, run } = useOneAtATime();
  // A failed opening ends here in an alert, so the rejection doesn't reach the press handler,
  // which drops the promise it gets.
  const open = () =>
    appReview
      .openStore()
      .catch(() => showAlert(TITLE, 'Не удалось открыть магазин. Попробуйте ещё раз позже.'));
  return (
    <ListPanel>
      <ListRow
        title={busy ? 'Открываем магазин…' : TITLE}
        detail="Оставить отзыв в RuStore"
        accessibilityLabel={TITLE}
        disabled={busy}
        onPress={() => void run(open)}
      />
    </ListPanel>
  );
}
