/** The phone tells an open window itself that its rider wants to go back. */
export function closeOnBack(_close: () => void): () => void {
  return () => {};
}
