const path = require('node:path');

const MOST = 10;

const packageOf = (file) => /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(file)?.[1];

/** What weighs most among these modules, by package, with the modules of ours that ask for it. */
function listHeaviest(files, graph, projectRoot) {
  const nameOf = (file) => packageOf(file) ?? path.relative(projectRoot, file);
  const weights = new Map();
  const askedBy = new Map();
  for (const file of files) {
    const { dependencies, output } = graph.dependencies.get(file);
    weights.set(nameOf(file), (weights.get(nameOf(file)) ?? 0) + output[0].data.code.length);
    if (packageOf(file)) continue;
    for (const { absolutePath, data } of dependencies.values()) {
      if (!absolutePath || data.data.asyncType) continue;
      const name = nameOf(absolutePath);
      askedBy.set(name, (askedBy.get(name) ?? new Set()).add(nameOf(file)));
    }
  }
  return [...weights]
    .sort(([, left], [, right]) => right - left)
    .slice(0, MOST)
    .map(([name, bytes]) => {
      const users = [...(askedBy.get(name) ?? [])].slice(0, 3).join(', ');
      return `  ${Math.round(bytes / 1024)} KB ${name}${users && `, asked for by ${users}`}`;
    })
    .join('\n');
}

module.exports = { listHeaviest };
