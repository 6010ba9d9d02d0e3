/**
 * SQLite's WebAssembly build is an ES module, which Jest's sandbox can't load. The environment
 * runs outside of it, so it loads the engine there and hands every test file one of its own.
 */
function withSqlite(Environment) {
  return class extends Environment {
    async setup() {
      await super.setup();
      const { default: startSqlite } = await import('@sqlite.org/sqlite-wasm');
      this.global.sqliteEngine = await startSqlite();
    }
  };
}

module.exports = { withSqlite };
