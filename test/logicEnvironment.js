const { TestEnvironment } = require('jest-environment-node');

const { withSqlite } = require('./sqliteEnvironment');

module.exports = withSqlite(TestEnvironment);
