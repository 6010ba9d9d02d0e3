export type Fields = Record<string, unknown>;

/** Whether a parsed value has fields: it is no list and not null. */
export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
