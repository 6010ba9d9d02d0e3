/**
 * SQLite's WebAssembly build is an ES module, which Jest's sandbox can't load. The environment
 * runs outside of it, so it loads the engine there and hands every test file one of its own.
 */
function withSqlite(Environment) {
  return class extends Environment {
    async setup() {
      await super.setup();
      const { default: startSqlite } = await import('@sqlite.org/sqlite-wasm');
      const engine = await startSqlite();
      // Failing statements are part of tests: the error itself says enough.
      engine.config.warn = () => {};
      this.global.sqliteEngine = engine;
    }
  };
}

module.exports = { withSqlite };
