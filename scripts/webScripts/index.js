const { Buffer } = require('node:buffer');
const path = require('node:path');

const { addEntries, modulesRunBy } = require('./graph');
const { listHeaviest } = require('./listHeaviest');
const { loadSharedFirst } = require('./loadSharedFirst');
const { cutIntoModules, groupByScreens, nameByContent } = require('./sharedScript');

/**
 * Keeps the scripts that the browser loads before the first screen from growing with the app.
 *
 * The bundler gives each screen a script of its own and puts all that two of them share into one
 * more, `__common`, which every page loads first. Here that one is cut: what the start needs stays,
 * the rest becomes scripts that load together with the screens that need them.
 */

const isScript = ({ type }) => type === 'js';
const isFirst = (artifact) => isScript(artifact) && !artifact.metadata.isAsync;

function findScript(artifacts, name) {
  const found = artifacts.find(({ filename }) => path.basename(filename).startsWith(`${name}-`));
  if (found) return found;
  throw new Error(`The bundler no longer builds a script named ${name}: see scripts/webScripts.`);
}

/** For each script of a screen the modules that it needs and doesn't hold itself. */
function neededModules(artifacts, graph) {
  const screens = artifacts.filter((artifact) => isScript(artifact) && !isFirst(artifact));
  return screens.map(({ filename, metadata }) => {
    const needed = modulesRunBy(metadata.modulePaths, graph);
    for (const own of metadata.modulePaths) needed.delete(own);
    return [path.basename(filename), needed];
  });
}

/** Puts new scripts in place of old ones, also where others name them. */
function replaceScripts(artifacts, replacements) {
  const names = new Map(
    replacements.map(({ old, name, source }) => [old.filename, nameByContent(name, source)]),
  );
  const sources = new Map(replacements.map(({ old, source }) => [old, source]));
  return artifacts.map((artifact) => ({
    ...artifact,
    filename: names.get(artifact.filename) ?? artifact.filename,
    source: sources.get(artifact) ?? artifact.source,
    metadata: {
      ...artifact.metadata,
      requires: artifact.metadata.requires?.map((name) => names.get(name) ?? name),
    },
  }));
}

function splitShared(artifacts, graph, firstModules, idOf) {
  const common = findScript(artifacts, '__common');
  const runtime = findScript(artifacts, '__expo-metro-runtime');
  const modules = cutIntoModules(common, idOf);
  const staying = modules.filter(({ file }) => firstModules.has(file));
  const leaving = modules.filter(({ file }) => !firstModules.has(file));

  const groups = groupByScreens(leaving, neededModules(artifacts, graph));
  const shared = groups.map(({ source }) => ({
    type: 'js',
    filename: nameByContent('shared', source),
    source,
    metadata: { isAsync: true, requires: [] },
  }));
  const neededBy = {};
  groups.forEach(({ screens }, index) => {
    for (const screen of screens) (neededBy[screen] ??= []).push(index);
  });
  const names = shared.map(({ filename }) => path.basename(filename));
  const loader = `(${loadSharedFirst})(${JSON.stringify(names)},${JSON.stringify(neededBy)});`;

  const rest = replaceScripts(artifacts, [
    { old: common, name: '__common', source: staying.map(({ text }) => text).join('\n') },
    { old: runtime, name: '__expo-metro-runtime', source: `${runtime.source}\n${loader}` },
  ]);
  return [...rest, ...shared];
}

/**
 * The page itself names the scripts of the screens that open at start, before the one that runs the
 * app. Each would otherwise be asked for only when the one before it has run.
 */
function loadWithPage(artifacts, firstScreens) {
  const opens = ({ metadata }) => firstScreens.some((file) => metadata.modulePaths?.includes(file));
  const opening = artifacts.filter(opens).map((artifact) => ({
    ...artifact,
    metadata: { ...artifact.metadata, isAsync: false },
  }));
  return [...opening, ...artifacts.filter((artifact) => !opens(artifact))];
}

/** Style sheets of packages are for later screens: the first one is drawn without waiting for them. */
function loadStylesLater(artifacts) {
  return artifacts.flatMap((artifact) => {
    if (artifact.type !== 'css') return [artifact];
    const link = `<link rel="stylesheet" href="/${artifact.filename}" media="print" onload="this.media='all'">`;
    return [
      { ...artifact, type: 'file' },
      { ...artifact, type: 'css-external', source: link },
    ];
  });
}

/** How many bytes of scripts the page itself names. */
function firstBytes(artifacts) {
  const first = artifacts.filter(isFirst);
  return first.reduce((sum, { source }) => sum + Buffer.byteLength(source), 0);
}

/**
 * Wraps the bundler's serializer. `firstScreens` are the files of the screens that open at start,
 * `limit` is how many bytes may load before them.
 */
function splitWebScripts(serialize, { firstScreens, limit }) {
  async function serializeSplit(entryFile, preModules, graph, options) {
    const { dev, platform } = graph.transformOptions;
    // Source maps only fit the scripts as the bundler cuts them.
    const isMapped = options.serializerOptions?.includeSourceMaps;
    if (platform !== 'web' || dev || isMapped) {
      return serialize(entryFile, preModules, graph, options);
    }

    const firstModules = modulesRunBy([entryFile, ...firstScreens], graph);
    addEntries(graph, firstModules);
    const built = await serialize(entryFile, preModules, graph, options);
    const idOf = (file) => options.createModuleId(file, { platform, environment: 'client' });
    const split = splitShared(built.artifacts, graph, firstModules, idOf);
    const artifacts = loadStylesLater(loadWithPage(split, firstScreens));
    const bytes = firstBytes(artifacts);
    if (bytes <= limit) return { ...built, artifacts };
    throw new Error(
      `${bytes} bytes of scripts load before the first screen; ${limit} are allowed. Bring in with ` +
        'import() what the root layout, the tabs and the events tab need only later. The heaviest:\n' +
        listHeaviest(firstModules, graph, options.projectRoot),
    );
  }
  // Expo marks its serializer and looks for the mark.
  return Object.assign(serializeSplit, serialize);
}

module.exports = { splitWebScripts };
