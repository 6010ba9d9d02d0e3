/** The bar that leads back to a running ride. The ride screen isn't built yet. */
export function RecordingWidget(_props: { placement?: 'stack' | 'tabs' }) {
  return null;
}
