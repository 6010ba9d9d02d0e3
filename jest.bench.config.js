const { projects } = require('./jest.config');

/** Measures the app's logic in the same surroundings in which it is tested. */
module.exports = {
  ...projects[0],
  displayName: 'bench',
  testMatch: ['<rootDir>/scripts/bench/*.bench.ts'],
};
