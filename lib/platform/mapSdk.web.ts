/** The browser's map library takes the address of a style and needs no token of its own. */
export function setMapAccessToken(_token: string): void {}
