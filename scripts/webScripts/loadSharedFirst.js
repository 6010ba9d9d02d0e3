/**
 * Runs in the browser before any other script, so it uses nothing from outside. It takes the place of
 * the loader that fetches a screen's script for `import()`.
 *
 * The shared scripts have to be there before the screen's own: a module that once failed to find
 * another one fails until the page is reloaded. The preload lets all of them travel at the same time.
 */
function loadSharedFirst(sharedScripts, neededBy) {
  let loadScript;
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => loadScript,
    set(load) {
      loadScript = async (address) => {
        const folder = address.slice(0, address.lastIndexOf('/') + 1);
        const needed = neededBy[address.slice(folder.length)];
        if (needed) {
          const preload = { rel: 'preload', as: 'script', href: address };
          document.head.append(Object.assign(document.createElement('link'), preload));
          await Promise.all(needed.map((index) => load(folder + sharedScripts[index])));
        }
        return load(address);
      };
    },
  });
}

module.exports = { loadSharedFirst };
