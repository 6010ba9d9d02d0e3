export type Fields = Record<string, unknown>;

/** Whether a parsed value has fields: it is no list and not null. */
export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The fields of a parsed value; none when it isn't a record. */
export function fieldsOf(value: unknown): Fields {
  return isRecord(value) ? value : {};
}
