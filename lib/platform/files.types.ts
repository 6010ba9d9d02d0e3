export interface FileEntry {
  uri: string;
  name: string;
  sizeBytes: number;
  /** Epoch milliseconds; null where the system doesn't say. */
  modifiedAtMs: number | null;
}
