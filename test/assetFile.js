/** An imported data file becomes its path, which the doubles read from disk. */
module.exports = {
  process: (_source, filename) => ({ code: `module.exports = ${JSON.stringify(filename)};` }),
};
