/**
 * The bundler turns `import.meta` into this registry, which it sets up for pages but not for
 * workers. To be imported before any package that asks for its own address.
 */
const scope = globalThis as typeof globalThis & { __ExpoImportMetaRegistry?: { url: string } };

scope.__ExpoImportMetaRegistry ??= { url: globalThis.location.href };

export {};
