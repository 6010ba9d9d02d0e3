const ReactNativeEnvironment = require('@react-native/jest-preset/jest/react-native-env');
const { WebSocket } = require('ws');

const { withSqlite } = require('./sqliteEnvironment');

class PhoneWithWebSocket extends ReactNativeEnvironment {
  async setup() {
    await super.setup();
    // The backend's client wants one when it is made; a phone has it, Node 20 doesn't.
    this.global.WebSocket ??= WebSocket;
  }
}

module.exports = withSqlite(PhoneWithWebSocket);
