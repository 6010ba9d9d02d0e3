/*
 * Holds what a rider types about a motorcycle and turns it into data fit for saving. A form starts
 * empty or from an existing motorcycle, changes through the two select functions, which replace it
 * rather than alter it, and ends in validation. The volume stays text until then, so that
 * unfinished or wrong input can be shown back.
 */
import type { MotorcycleModel } from '@/lib/reference/referenceRecords';
import { searchKey } from '@/lib/catalogs/searchKey';
import { publicTextFieldError } from '@/lib/publicText/publicTextPolicy';

import type { EngineKind, Motorcycle } from './motorcycle';
import { findMotorcycleBrand } from './motorcycleCatalog';

export interface MotorcycleForm {
  brand: string;
  model: string;
  /** Absent counts as combustion. */
  engineKind?: EngineKind;
  /** The displacement as typed. */
  engineCc: string;
}

export type MotorcycleFormErrors = Partial<Record<keyof MotorcycleForm, string>>;

/**
 * The part of a motorcycle that the form decides; id, owner and the rest come from elsewhere.
 */
export type MotorcycleData = Pick<Motorcycle, 'brand' | 'model' | 'engine_kind' | 'engine_cc'>;

export const emptyMotorcycleForm: MotorcycleForm = { brand: '', model: '', engineCc: '' };

export function toMotorcycleForm(
  motorcycle: Pick<Motorcycle, 'brand' | 'model' | 'engine_cc'> & { engine_kind?: EngineKind },
): MotorcycleForm {
  const { brand, model, engine_kind: engineKind = 'combustion', engine_cc: engineCc } = motorcycle;
  // A volume of null or 0 becomes an empty field, so the rider has to enter one instead of meeting
  // a "0".
  const hasVolume = engineKind !== 'electric' && Boolean(engineCc);
  return { brand, model, engineKind, engineCc: hasVolume ? String(engineCc) : '' };
}

function catalogBrandName(text: string): string {
  // A brand missing from the catalog is kept as typed, which lets riders enter their own.
  return findMotorcycleBrand(text)?.name ?? text;
}

/** Another brand empties what depended on the old one; another spelling of the same keeps it. */
export function selectMotorcycleBrand(form: MotorcycleForm, text: string): MotorcycleForm {
  const brand = catalogBrandName(text);
  // Keys are compared, not texts: going from "ктм" to "KTM" only corrects the spelling and keeps
  // the model.
  if (searchKey(brand) === searchKey(form.brand)) return { ...form, brand };
  return { ...form, brand, model: '', engineCc: '' };
}

export function selectMotorcycleModel(brand: string, model: MotorcycleModel): MotorcycleForm {
  return {
    brand: catalogBrandName(brand),
    model: model.name,
    engineKind: model.engineKind ?? 'combustion',
    engineCc: model.displacementCc ? String(Math.round(model.displacementCc)) : '',
  };
}

function brandError(brand: string): string | undefined {
  if (!brand.trim()) return 'Выберите марку мотоцикла';
  if (brand.trim().length > 100) return 'Название марки — до 100 символов';
  return publicTextFieldError(brand) ?? undefined;
}

function modelError(model: string): string | undefined {
  if (!model.trim()) return 'Выберите модель или добавьте свою через «Нет в списке»';
  if (model.trim().length > 100) return 'Название модели — до 100 символов';
  return publicTextFieldError(model) ?? undefined;
}

function engineCcError({ engineKind, engineCc }: MotorcycleForm): string | undefined {
  // Whatever is left in the volume field doesn't matter for an electric motorcycle, as validation
  // stores null for it.
  if (engineKind === 'electric') return undefined;
  const typed = engineCc.trim();
  if (!typed) return 'Укажите объём двигателя в см³';
  // Digits only, because Number would also accept "1e3" or "0x10". Leading zeros pass: "0250"
  // becomes 250.
  if (!/^[0-9]+$/.test(typed)) return 'Введите целое число, например 250';
  if (Number(typed) < 1 || Number(typed) > 3000) return 'Допустимый объём — от 1 до 3000 см³';
  return undefined;
}

export function validateMotorcycle(form: MotorcycleForm): {
  errors: MotorcycleFormErrors;
  data: MotorcycleData | null;
} {
  const { brand, model, engineKind = 'combustion', engineCc } = form;
  // The type doesn't hold at run time, so a kind from outside it is still turned into an error.
  const knownKind = engineKind === 'combustion' || engineKind === 'electric';
  const found: [keyof MotorcycleForm, string | undefined][] = [
    ['brand', brandError(brand)],
    ['model', modelError(model)],
    ['engineKind', knownKind ? undefined : 'Выберите тип двигателя'],
    ['engineCc', engineCcError(form)],
  ];
  // Fields without an error are dropped here, so the number of keys tells whether the form is
  // valid.
  const errors: MotorcycleFormErrors = Object.fromEntries(found.filter(([, error]) => error));
  if (Object.keys(errors).length > 0) return { errors, data: null };
  return {
    errors,
    data: {
      brand: brand.trim(),
      model: model.trim(),
      engine_kind: engineKind,
      engine_cc: engineKind === 'electric' ? null : Number(engineCc.trim()),
    },
  };
}
