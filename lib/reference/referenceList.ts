import type { ReferenceKind, ReferenceLists } from './referenceRecords';
import { validateReference } from './validateReference';

export interface ReferenceList<Kind extends ReferenceKind> {
  get(): ReferenceLists[Kind];
  replace(list: unknown): void;
}

/** What ships with the app stays in force until a refresh installs a newer list. */
export function createReferenceList<Kind extends ReferenceKind>(
  kind: Kind,
  builtIn: unknown,
): ReferenceList<Kind> {
  const check = (list: unknown) => {
    validateReference(kind, list);
    return list as ReferenceLists[Kind];
  };
  let current = check(builtIn);
  return {
    get: () => current,
    replace(list) {
      current = JSON.parse(JSON.stringify(check(list))) as ReferenceLists[Kind];
    },
  };
}
