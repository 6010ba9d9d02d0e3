const { Buffer } = require('node:buffer');

/** All modules that run when these do. Those behind `import()` run later. */
function modulesRunBy(files, graph) {
  const found = new Set();
  const open = [...files];
  while (open.length > 0) {
    const file = open.pop();
    const module = graph.dependencies.get(file);
    if (!module || found.has(file)) continue;
    found.add(file);
    for (const { absolutePath, data } of module.dependencies.values()) {
      if (!data.data.asyncType) open.push(absolutePath);
    }
  }
  return found;
}

/** A module that does nothing but hand on another one. */
function entryOf(target, dependency) {
  const code = '__d(function(g,r,i,a,m,e,d){m.exports=r(d[0])})';
  const data = { ...dependency.data, data: { ...dependency.data.data, asyncType: null } };
  return {
    path: `${target}.entry.js`,
    dependencies: new Map([['target', { ...dependency, data }]]),
    inverseDependencies: new Set(),
    getSource: () => Buffer.from(code),
    output: [{ type: 'js/module', data: { code, lineCount: 1, map: [] } }],
  };
}

/**
 * A module that one place loads with `import()` and others import plainly lands in the shared script,
 * and the bundler then knows no address from which `import()` could fetch it. An entry that nobody
 * imports plainly keeps a script of its own, and with it an address.
 */
function addEntries(graph, firstModules) {
  const edges = [...graph.dependencies.values()].flatMap((module) =>
    [...module.dependencies].map(([key, dependency]) => ({ module, key, dependency })),
  );
  const typeOf = ({ dependency }) => dependency.data.data.asyncType;
  const importedPlainly = new Set(
    edges.filter((edge) => !typeOf(edge)).map(({ dependency }) => dependency.absolutePath),
  );
  for (const { module, key, dependency } of edges.filter((edge) => typeOf(edge) === 'async')) {
    const target = dependency.absolutePath;
    if (!importedPlainly.has(target) || firstModules.has(target)) continue;
    const entry = entryOf(target, dependency);
    graph.dependencies.set(entry.path, entry);
    module.dependencies.set(key, { ...dependency, absolutePath: entry.path });
  }
}

module.exports = { addEntries, modulesRunBy };
