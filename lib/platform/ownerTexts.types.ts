/** One text for each account, there at once: for what must not wait. */
export interface OwnerTexts {
  read(owner: string): string | null;
  write(owner: string, text: string): void;
  remove(owner: string): void;
}
