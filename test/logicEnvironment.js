const { TestEnvironment } = require('jest-environment-node');
const { WebSocket } = require('ws');

const { withSqlite } = require('./sqliteEnvironment');

class NodeWithWebSocket extends TestEnvironment {
  async setup() {
    await super.setup();
    // The backend's client wants one when it is made, and Node 20 has none.
    this.global.WebSocket ??= WebSocket;
  }
}

module.exports = withSqlite(NodeWithWebSocket);
