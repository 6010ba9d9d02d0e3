/*
 * Opens a full page where the rider searches the catalog for a brand or for a model of a given
 * brand. The typed query filters the catalog, the matches are turned into uniform rows, and
 * pressing a row calls the parent's callback for that kind. A name that isn't listed goes out
 * through onAddCustom, taken from the search text. The page keeps nothing but the query; the
 * parent applies the choice and closes the page by unmounting it.
 */
import { useRef, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import type { TextInput } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useShallow } from 'zustand/react/shallow';

import { Action } from '@/components/ui/Action';
import { KeyboardAvoider, KeyboardFooter, typeInNewWindow } from '@/components/ui/keyboard';
import { PageModal } from '@/components/ui/PageModal';
import { SearchField } from '@/components/ui/SearchField';
import { Tap } from '@/components/ui/Tap';
import { PAGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useCloseOnBack } from '@/components/ui/useCloseOnBack';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import type { MotorcycleModel } from '@/lib/reference/referenceRecords';
import { COLORS } from '@/lib/config/palette';
import {
  searchMotorcycleBrands,
  searchMotorcycleModels,
} from '@/lib/motorcycles/motorcycleCatalog';

/**
 * MotorcycleFields also uses these words as keys to read the form, so they must match its field
 * names.
 */
export type MotorcyclePickerKind = 'brand' | 'model';

interface MotorcyclePickerProps {
  kind: MotorcyclePickerKind;
  /**
   * Narrows the model search and appears in its title; the brand list doesn't use it.
   */
  brand: string;
  /** Whether the field already has a value that could be taken away. */
  canClear: boolean;
  /**
   * A listing limits the length of the query, offers to clear the choice and doesn't ask for a
   * volume.
   */
  mode: 'profile' | 'listing';
  onSelectBrand: (name: string) => void;
  onSelectModel: (model: MotorcycleModel) => void;
  onClearChoice: () => void;
  /** Nothing in the list fits: the rider goes on with an own name. */
  onAddCustom: (text: string) => void;
  onClose: () => void;
}

/**
 * One shape for brands and models, so the list needn't know which it draws. `name` is also the
 * row's key and has to be unique within a list.
 */
interface Row {
  name: string;
  detail: string | null;
  select: () => void;
}

/**
 * `all` names what the clear button takes away: with a brand the model goes too, so its wording
 * covers both.
 */
const WORDS = {
  brand: {
    search: 'Поиск марки',
    placeholder: 'Название марки',
    own: 'марку',
    all: 'марку и модель',
  },
  model: { search: 'Поиск модели', placeholder: 'Название модели', own: 'модель', all: 'модель' },
} as const;

/**
 * The second line of a model's row. The electric check comes first, so such a model never shows a
 * volume; 292.6 reads "293 см³". A model without a volume gets a reminder in a profile and no line
 * in a listing, which has no volume field.
 */
function modelDetail(model: MotorcycleModel, mode: MotorcyclePickerProps['mode']): string | null {
  if (model.engineKind === 'electric') return 'Электро';
  if (model.displacementCc) return `${Math.round(model.displacementCc)} см³`;
  return mode === 'profile' ? 'Укажите объём после выбора' : null;
}

export function MotorcyclePicker(props: MotorcyclePickerProps) {
  const { kind, brand, mode, onClose } = props;
  const [query, setQuery] = useState('');
  // Lets the page put the cursor into the search field once the modal is shown.
  const input = useRef<TextInput>(null);
  const insets = useSafeAreaInsets();
  const words = WORDS[kind];
  useCloseOnBack(true, onClose);

  // A refresh may bring another catalog while the list is open.
  const brands = useCatalogs(useShallow(() => searchMotorcycleBrands(query)));
  // Both searches run whatever the kind, because hooks can't be called conditionally. useShallow
  // hands back the earlier array while its elements are the same, so a search that builds a new
  // array doesn't count as a change each time.
  const models = useCatalogs(useShallow(() => searchMotorcycleModels(brand, query)));
  // Each row carries its own action. A brand is passed on by name, a model as the whole record,
  // since the form also takes the engine from it.
  const rows: Row[] =
    kind === 'brand'
      ? brands.map(({ name }) => ({
          name,
          detail: null,
          select: () => props.onSelectBrand(name),
        }))
      : models.map((model) => ({
          name: model.name,
          detail: modelDetail(model, mode),
          select: () => props.onSelectModel(model),
        }));
  const title = kind === 'brand' ? 'Марка мотоцикла' : `Модели ${brand}`;

  // Focus is requested from onShow, when the modal's window is there to receive it. With taps
  // "handled", a row reacts to the first press while the keyboard is open; by default that press
  // would only hide the keyboard. An empty list has two texts: one for a query without matches,
  // one for a brand whose models aren't there yet. The own name is trimmed, so " Первая " goes out
  // as "Первая", and with no query it is an empty string that the rider fills in afterwards.
  return (
    <PageModal
      label={title}
      animationType="slide"
      onShow={() => typeInNewWindow(input)}
      onRequestClose={onClose}
    >
      <KeyboardAvoider style={[sheet.page, { paddingTop: insets.top + SPACE.s }]}>
        <KeyboardFooter least={0} style={sheet.content}>
          <View style={sheet.header}>
            <Text accessibilityRole="header" numberOfLines={2} style={sheet.title}>
              {title}
            </Text>
            <Tap accessibilityLabel="Закрыть выбор мотоцикла" onPress={onClose} style={sheet.done}>
              <Text style={sheet.doneText}>Готово</Text>
            </Tap>
          </View>
          <SearchField
            ref={input}
            label={words.search}
            placeholder={words.placeholder}
            autoCapitalize="none"
            maxLength={mode === 'listing' ? 100 : undefined}
            text={query}
            onChange={setQuery}
          />
          <FlatList
            data={rows}
            keyExtractor={(row) => row.name}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="on-drag"
            renderItem={({ item }) => (
              <Tap onPress={item.select} style={sheet.row}>
                <Text style={TYPE.title}>{item.name}</Text>
                {item.detail ? <Text style={TYPE.caption}>{item.detail}</Text> : null}
              </Tap>
            )}
            ListEmptyComponent={
              <View style={sheet.empty}>
                <Text style={TYPE.title}>
                  {query ? 'Ничего не нашли' : 'Модели этой марки ещё добавляются'}
                </Text>
                <Text style={sheet.emptyText}>Можно указать свой мотоцикл вручную.</Text>
              </View>
            }
          />
          <View style={sheet.footer}>
            {mode === 'listing' && props.canClear ? (
              <Action title={`Убрать ${words.all}`} onPress={props.onClearChoice} />
            ) : null}
            <Action
              title={`Нет в списке — добавить свою ${words.own}`}
              onPress={() => props.onAddCustom(query.trim())}
            />
          </View>
        </KeyboardFooter>
      </KeyboardAvoider>
    </PageModal>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  content: {
    flex: 1,
    ...PAGE,
  },
  header: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, paddingBottom: SPACE.m },
  title: { ...TYPE.section, flex: 1 },
  done: { minHeight: TARGET.least, minWidth: TARGET.least, justifyContent: 'center' },
  doneText: { ...TYPE.title, color: COLORS.accent },
  row: {
    minHeight: 56,
    justifyContent: 'center',
    paddingVertical: SPACE.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  empty: { paddingVertical: SPACE.xl, gap: SPACE.xs },
  emptyText: { ...TYPE.body, color: COLORS.textSecondary },
  footer: { paddingVertical: SPACE.s },
});
