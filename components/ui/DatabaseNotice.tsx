/** A phone always gives the app its databases; the browser's twin says when it doesn't. */
export function DatabaseNotice() {
  return null;
}
