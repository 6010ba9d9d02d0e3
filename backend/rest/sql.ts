import { assertShallow, assertShallowTexts } from './nesting';

/** Collects values as parameters while a statement's text is being written. */
export class Parameters {
  readonly values: string[] = [];

  /** The value as text, then read as `type`: exactly what a quoted literal would do. */
  add(value: string, type = 'text'): string {
    assertShallow(value);
    this.values.push(value);
    const parameter = `$${this.values.length}::text`;
    return type === 'text' ? parameter : `(${parameter})::${type}`;
  }

  addJson(value: unknown): string {
    assertShallowTexts(value);
    return this.add(JSON.stringify(value), 'json');
  }
}

export function identifier(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

/** PostgreSQL's own notation for an array of texts. */
export function arrayLiteral(items: readonly string[]): string {
  return `{${items.map((item) => `"${item.replace(/["\\]/g, '\\$&')}"`).join(',')}}`;
}
