/**
 * For packages that are CommonJS but for a few `import()` calls of Node's own modules, which
 * Jest's sandbox refuses. Only the calls are rewritten: Babel would take seconds for these files.
 */
module.exports = {
  process: (source) => ({
    code: `const importCommonJs = async (name) => require(name);${source.replace(
      /\bimport\(/g,
      'importCommonJs(',
    )}`,
  }),
};
