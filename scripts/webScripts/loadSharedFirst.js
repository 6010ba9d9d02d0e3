/**
 * Runs in the browser before any other script, so it uses nothing from outside. It takes the place of
 * the loader that fetches a screen's script for `import()`.
 *
 * The shared scripts have to be there before the screen's own: a module that once failed to find
 * another one fails until the page is reloaded. It is fetched ahead, so that all of them travel at the
 * same time.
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
          // A preload link whose request fails would make the script fail later, too.
          const ahead = fetch(address).then((answer) => answer.blob());
          ahead.catch(() => {});
          await Promise.all(needed.map((index) => load(folder + sharedScripts[index])));
        }
        return load(address);
      };
    },
  });
}

module.exports = { loadSharedFirst };
