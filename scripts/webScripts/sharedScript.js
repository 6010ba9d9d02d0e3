const { createHash } = require('node:crypto');

/** Below this size a request costs more than the bytes that it saves. */
const SMALLEST_GROUP = 20 * 1024;

/** Browsers keep a script for ever: new content needs a new name. */
function nameByContent(name, source) {
  const hash = createHash('md5').update(source).digest('hex');
  return `_expo/static/js/web/${name}-${hash}.js`;
}

/** The text of each module. The bundler begins each on a new line and sorts them by their ids. */
function cutIntoModules({ filename, source, metadata }, idOf) {
  const files = [...metadata.modulePaths].sort((left, right) => idOf(left) - idOf(right));
  const [head, ...texts] = `\n${source}`.split(/\n(?=__d\()/);
  const isWhole = files.every((file, index) => texts[index]?.includes(`},${idOf(file)},`));
  if (head || texts.length !== files.length || !isWhole) {
    throw new Error(`The bundler writes ${filename} in a new way: see scripts/webScripts.`);
  }
  return files.map((file, index) => ({ file, text: texts[index] }));
}

/** What screens would load without need if both groups were one script. */
function wasteOfJoining(left, right) {
  const idleIn = (group, other) => [...other.screens].filter((name) => !group.screens.has(name));
  return (
    left.source.length * idleIn(left, right).length +
    right.source.length * idleIn(right, left).length
  );
}

/** One group for all modules that the very same screens need; small ones join where they fit best. */
function groupByScreens(modules, neededModules) {
  const groups = new Map();
  for (const { file, text } of modules) {
    const screens = neededModules.filter(([, needed]) => needed.has(file)).map(([name]) => name);
    const group = groups.get(screens.join()) ?? { screens: new Set(screens), source: '' };
    groups.set(screens.join(), { ...group, source: `${group.source}${text}\n` });
  }
  const bySize = [...groups.values()];
  const sort = () => bySize.sort((left, right) => right.source.length - left.source.length);
  sort();
  while (bySize.length > 1 && bySize.at(-1).source.length < SMALLEST_GROUP) {
    const small = bySize.pop();
    const host = bySize.reduce((best, group) =>
      wasteOfJoining(small, group) < wasteOfJoining(small, best) ? group : best,
    );
    host.source += small.source;
    host.screens = new Set([...host.screens, ...small.screens]);
    sort();
  }
  return bySize;
}

module.exports = { cutIntoModules, groupByScreens, nameByContent };
