import { UnifiedMapSearch } from '@/components/search/UnifiedMapSearch';
import type { SearchDocument } from '@/lib/search/searchDocument';

const NO_DOCUMENTS: readonly SearchDocument[] = [];

interface CitySearchProps {
  initialQuery: string;
  onChoose: (city: string) => void;
  onClose: () => void;
}

/** The app's search for the town of a listing. Mount it to open it. */
export function CitySearch({ initialQuery, onChoose, onClose }: CitySearchProps) {
  return (
    <UnifiedMapSearch
      context="listingCity"
      documents={NO_DOCUMENTS}
      initialQuery={initialQuery}
      onChoose={({ title }) => {
        onChoose(title);
        onClose();
      }}
      onClose={onClose}
    />
  );
}
