const ReactNativeEnvironment = require('@react-native/jest-preset/jest/react-native-env');

const { withSqlite } = require('./sqliteEnvironment');

module.exports = withSqlite(ReactNativeEnvironment);
