import { ErrorText } from '@/components/ui/ErrorText';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { OverlayPresence } from '@/components/ui/OverlayPresence';

import type { FeedSheet } from './feedSheets';

interface SheetsOutOfReachProps {
  open: FeedSheet | null;
  onOpen: (sheet: null) => void;
}

/** In place of all sheets in a browser that has lost the network before it loaded them. */
export function SheetsOutOfReach({ open, onOpen }: SheetsOutOfReachProps) {
  return (
    <OverlayPresence>
      {open ? (
        <FilterSheet title="Нет сети" onClose={() => onOpen(null)}>
          <ErrorText text="Подключитесь к сети и обновите страницу." />
        </FilterSheet>
      ) : null}
    </OverlayPresence>
  );
}
