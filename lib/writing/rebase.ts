export const isSame = (one: unknown, other: unknown) =>
  JSON.stringify(one) === JSON.stringify(other);

/**
 * What a rider has changed since `base`, laid over what there is now: whatever was changed elsewhere
 * meanwhile, on another phone for instance, stays unless the rider has written over it. Fields that
 * make sense only `together` go together.
 */
export function rebase<Form extends object>(
  form: Form,
  base: Form,
  current: Form,
  together: readonly (readonly (keyof Form)[])[] = [],
): Form {
  const isChanged = (name: keyof Form) => !isSame(form[name], base[name]);
  const own = (Object.keys(form) as (keyof Form)[]).filter((name) =>
    (together.find((names) => names.includes(name)) ?? [name]).some(isChanged),
  );
  return { ...current, ...Object.fromEntries(own.map((name) => [name, form[name]])) };
}
