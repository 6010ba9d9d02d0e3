import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { geographyPlace, type SearchDocument } from '@/lib/search/searchDocument';

import { UnifiedMapSearch } from './UnifiedMapSearch';

const NO_DOCUMENTS: readonly SearchDocument[] = [];

interface SearchAreaFieldProps {
  value?: PickedPlace | null;
  onChange: (area: PickedPlace) => void;
  /** `add` is a button for one more of several. */
  variant?: 'field' | 'add';
}

/** A town or a whole region, picked by its name. */
export function SearchAreaField({ value, onChange, variant = 'field' }: SearchAreaFieldProps) {
  const [searching, setSearching] = useState(false);
  const isField = variant === 'field';
  const title = isField ? value?.label || 'Город или регион' : 'Добавить город или регион';
  const hint = value ? value.country : 'Выберите из списка';
  const choose = (document: SearchDocument) => {
    setSearching(false);
    const area = geographyPlace(document);
    if (area) onChange(area);
  };
  return (
    <>
      <Tap
        accessibilityLabel={isField ? 'Выбрать город или регион' : title}
        accessibilityValue={isField ? { text: title } : undefined}
        onPress={() => setSearching(true)}
        style={ui.locationButton}
      >
        <Icon name={isField ? 'place' : 'plus'} size={20} color={COLORS.accent} />
        <View style={sheet.texts}>
          <Text style={TYPE.body}>{title}</Text>
          {isField && hint ? <Text style={TYPE.caption}>{hint}</Text> : null}
        </View>
        {isField ? <Icon name="chevron" size={20} color={COLORS.textSecondary} /> : null}
      </Tap>
      {searching ? (
        <UnifiedMapSearch
          context="geography"
          documents={NO_DOCUMENTS}
          onChoose={choose}
          onClose={() => setSearching(false)}
        />
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  texts: { flex: 1 },
});
