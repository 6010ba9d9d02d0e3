/*
 * Edits the brand, model and engine of one motorcycle as a controlled form: the values live in the
 * parent, and each change is reported as a whole new form. Local state holds only how the fields
 * look: which picker is open, whether brand and model are typed or chosen, and which fields the
 * rider has left. The picker's callbacks first set the typed-or-chosen flags, then report the new
 * form and close the list. In listing mode the engine part and the local validation are left out.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { FitText } from '@/components/ui/FitText';
import { SelectField } from '@/components/ui/SelectField';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import type { MotorcycleModel } from '@/lib/reference/referenceRecords';
import { COLORS } from '@/lib/config/palette';
import type { EngineKind } from '@/lib/motorcycles/motorcycle';
import { findMotorcycleBrand, findMotorcycleModel } from '@/lib/motorcycles/motorcycleCatalog';
import {
  selectMotorcycleBrand,
  selectMotorcycleModel,
  validateMotorcycle,
  type MotorcycleForm,
  type MotorcycleFormErrors,
} from '@/lib/motorcycles/motorcycleForm';

import { MotorcyclePicker, type MotorcyclePickerKind } from './MotorcyclePicker';

interface MotorcycleFieldsProps {
  value: MotorcycleForm;
  onChange: (form: MotorcycleForm) => void;
  /**
   * Errors from the parent are shown at once and win over the ones found here.
   */
  errors?: MotorcycleFormErrors;
  disabled?: boolean;
  /** A listing names brand and model only, and may do without either. */
  mode?: 'profile' | 'listing';
}

/**
 * The buttons appear in this order.
 */
const ENGINES: readonly { kind: EngineKind; title: string }[] = [
  { kind: 'combustion', title: 'Бензиновый' },
  { kind: 'electric', title: 'Электро' },
];

/**
 * Explains where the volume comes from. Without a catalog model there is no hint; a model with a
 * volume of 292.6 and a source year of 2026 gives "По каталогу 2026 года — 293 см³", and without a
 * year that part is dropped.
 */
function displacementHint(model: MotorcycleModel | undefined): string | undefined {
  if (!model) return undefined;
  // A volume of zero counts as missing, just like an absent one, and the rider is asked for it.
  if (!model.displacementCc) {
    return 'Модель есть в каталоге. Укажите объём двигателя вашего мотоцикла.';
  }
  const year = model.sourceYear ? ` ${model.sourceYear} года` : '';
  const volume = Math.round(model.displacementCc);
  return `По каталогу${year} — ${volume} см³. Если объём отличается, укажите свой.`;
}

/** Names one motorcycle: chosen from the catalog, or typed in when it isn't there. */
export function MotorcycleFields({
  value,
  onChange,
  errors = {},
  disabled = false,
  mode = 'profile',
}: MotorcycleFieldsProps) {
  // A form may come without an engine kind; it is then treated as combustion, so the volume field
  // is shown.
  const { brand, model, engineKind = 'combustion', engineCc } = value;
  // Looked up through useCatalogs so that the hint follows a catalog that is replaced while the
  // form is open.
  const catalogModel = useCatalogs(() => findMotorcycleModel(brand, model));
  const [picker, setPicker] = useState<MotorcyclePickerKind | null>(null);
  // Read once, on the first render. A brand that the catalog lacks opens as a text field and an
  // empty one as a selector. Typing a name that the catalog does know won't swap the field under
  // the rider's fingers.
  const [ownBrand, setOwnBrand] = useState(brand !== '' && !findMotorcycleBrand(brand));
  // Also an initial value only. In a listing an own brand makes the model a text field even while
  // it is empty; otherwise a non-empty model that the catalog lacks does.
  const [ownModel, setOwnModel] = useState(
    (mode === 'listing' && ownBrand) || (model !== '' && !catalogModel),
  );
  // Fields the rider has left at least once. Their local errors stay hidden until then, so an
  // untouched form doesn't open full of complaints.
  const [touched, setTouched] = useState<ReadonlySet<keyof MotorcycleForm>>(new Set());

  // A listing may leave brand and model empty, so nothing is checked here for it.
  const ownErrors = mode === 'profile' ? validateMotorcycle(value).errors : {};
  const errorOf = (field: keyof MotorcycleForm) =>
    errors[field] ?? (touched.has(field) ? ownErrors[field] : undefined);
  // Returns a handler for one field. It builds a new set because React ignores an update that
  // passes the same object again.
  const touch = (field: keyof MotorcycleForm) => () => setTouched(new Set([...touched, field]));

  // The shared ending of each choice in the picker. React batches it with the flags set just
  // before, so the new form and the right kind of field appear together.
  const closeWith = (form: MotorcycleForm) => {
    onChange(form);
    setPicker(null);
  };
  // Spaces alone don't count as a brand. In a profile the model stays locked until there is one; a
  // model typed into a listing doesn't need it.
  const hasBrand = brand.trim() !== '';

  // Choosing the engine kind that is already selected keeps the volume, while a real switch
  // empties it: "293" becomes "" on the way to electric. With an own brand the typed model offers
  // no way back to the list. The picker is mounted only while `picker` is set, so each opening
  // starts with an empty search.
  return (
    <View style={sheet.fields}>
      <CatalogUpdateNotice kind="motorcycles" />
      {ownBrand ? (
        <View>
          <TextField
            label="Марка"
            accessibilityLabel="Марка мотоцикла"
            placeholder="Введите свою марку"
            maxLength={100}
            autoCorrect={false}
            editable={!disabled}
            value={brand}
            error={errorOf('brand')}
            onBlur={touch('brand')}
            onChangeText={(text) => onChange(selectMotorcycleBrand(value, text))}
          />
          <Action
            title="Выбрать из списка"
            disabled={disabled}
            onPress={() => setPicker('brand')}
          />
        </View>
      ) : (
        <SelectField
          label="Марка"
          value={brand}
          placeholder="Выберите марку"
          accessibilityLabel={`Марка мотоцикла: ${brand || 'выбрать'}`}
          error={errorOf('brand')}
          disabled={disabled}
          onPress={() => setPicker('brand')}
        />
      )}

      {ownModel ? (
        <View>
          <TextField
            label="Модель"
            accessibilityLabel="Модель мотоцикла"
            placeholder="Введите свою модель"
            maxLength={100}
            autoCorrect={false}
            editable={!disabled && (mode === 'listing' || hasBrand)}
            value={model}
            error={errorOf('model')}
            onBlur={touch('model')}
            onChangeText={(text) => onChange({ ...value, model: text })}
          />
          {ownBrand ? null : (
            <Action
              title="Выбрать из списка"
              disabled={disabled}
              onPress={() => setPicker('model')}
            />
          )}
        </View>
      ) : (
        <SelectField
          label="Модель"
          value={model}
          placeholder={hasBrand ? 'Выберите модель' : 'Сначала выберите марку'}
          accessibilityLabel={`Модель мотоцикла: ${model || 'выбрать'}`}
          error={errorOf('model')}
          disabled={disabled || !hasBrand}
          onPress={() => setPicker('model')}
        />
      )}

      {mode === 'profile' ? (
        <>
          <EngineKindField
            value={engineKind}
            error={errorOf('engineKind')}
            disabled={disabled}
            onChange={(kind) =>
              onChange({
                ...value,
                engineKind: kind,
                engineCc: kind === engineKind ? engineCc : '',
              })
            }
          />
          {engineKind === 'electric' ? (
            <Text style={TYPE.caption}>Электрический двигатель — объём в см³ не нужен.</Text>
          ) : (
            <TextField
              label="Объём двигателя, см³"
              placeholder="Например, 250"
              keyboardType="number-pad"
              maxLength={6}
              editable={!disabled}
              value={engineCc}
              error={errorOf('engineCc')}
              hint={displacementHint(catalogModel)}
              onBlur={touch('engineCc')}
              onChangeText={(text) => onChange({ ...value, engineCc: text })}
            />
          )}
        </>
      ) : null}

      {picker ? (
        <MotorcyclePicker
          kind={picker}
          brand={brand}
          mode={mode}
          canClear={value[picker] !== ''}
          onClose={() => setPicker(null)}
          onSelectBrand={(name) => {
            // A listed brand turns both fields back into selectors, even if the model had been
            // typed before.
            setOwnBrand(false);
            setOwnModel(false);
            closeWith(selectMotorcycleBrand(value, name));
          }}
          onSelectModel={(chosen) => {
            setOwnModel(false);
            // The new form is made from the brand and the chosen model alone, not from the old
            // value, so an earlier engine kind or volume isn't passed along.
            closeWith(selectMotorcycleModel(brand, chosen));
          }}
          onClearChoice={() => {
            // Clearing a model leaves the brand's kind of field alone; clearing the brand returns
            // both to selectors. The volume goes with the model it described.
            if (picker === 'brand') setOwnBrand(false);
            setOwnModel(false);
            closeWith(
              picker === 'brand'
                ? selectMotorcycleBrand(value, '')
                : { ...value, model: '', engineCc: '' },
            );
          }}
          onAddCustom={(text) => {
            // An own brand makes the model typed as well, but an own model doesn't change how the
            // brand is entered.
            if (picker === 'brand') setOwnBrand(true);
            setOwnModel(true);
            // For a model the volume is emptied, because the old figure may belong to the model
            // that was there before.
            closeWith(
              picker === 'brand'
                ? selectMotorcycleBrand(value, text)
                : { ...value, model: text, engineCc: '' },
            );
          }}
        />
      ) : null}
    </View>
  );
}

interface EngineKindFieldProps {
  value: EngineKind;
  error?: string;
  disabled: boolean;
  onChange: (kind: EngineKind) => void;
}

/**
 * Two buttons that act as one radio group. The kind is not stored here: a press reports it, and
 * the selection moves when the parent passes the new value.
 */
function EngineKindField({ value, error, disabled, onChange }: EngineKindFieldProps) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel="Тип двигателя" style={sheet.engine}>
      <Text style={TYPE.caption}>Тип двигателя</Text>
      <View style={sheet.kinds}>
        {ENGINES.map(({ kind, title }) => {
          // Drives the look and the state read by screen readers together, so the two can't
          // disagree.
          const selected = kind === value;
          return (
            <Tap
              key={kind}
              accessibilityRole="radio"
              accessibilityState={{ checked: selected }}
              aria-checked={selected}
              disabled={disabled}
              onPress={() => onChange(kind)}
              style={[sheet.kind, selected && sheet.selected]}
            >
              <FitText maxFontSizeMultiplier={1.3} style={selected ? TYPE.strong : TYPE.body}>
                {title}
              </FitText>
            </Tap>
          );
        })}
      </View>
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  fields: { gap: SPACE.l },
  engine: { gap: SPACE.xs },
  kinds: { flexDirection: 'row', gap: SPACE.s },
  kind: {
    flex: 1,
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent, backgroundColor: COLORS.surfaceLight },
});
