export type Fields = Record<string, unknown>;

/** Whether a parsed value has fields: it is no list and not null. */
export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The fields of a parsed value; none when it isn't a record. */
export function fieldsOf(value: unknown): Fields {
  return isRecord(value) ? value : {};
}

/** Parses each item of a list: for answers of many rows. Fails for anything else. */
export function listOf<Item>(parse: (item: unknown) => Item): (value: unknown) => Item[] {
  return (value) => {
    if (!Array.isArray(value)) throw new Error('invalid_list');
    return value.map((item) => parse(item));
  };
}
