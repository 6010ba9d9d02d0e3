const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * What a rider has changed since `base`, laid over what there is now: whatever was changed elsewhere
 * meanwhile, on another phone for instance, stays unless the rider has written over it.
 */
export function rebase<Form extends object>(form: Form, base: Form, current: Form): Form {
  const own = Object.entries(form).filter(
    ([name, value]) => !isSame(value, base[name as keyof Form]),
  );
  return { ...current, ...Object.fromEntries(own) };
}
