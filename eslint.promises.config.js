const { defineConfig } = require('eslint/config');

const config = require('./eslint.config');

/**
 * Finds a missing `await`. Only types tell, and reading them takes long: `npm test` does it beside
 * the other rules.
 */
module.exports = defineConfig([
  config.map(({ rules, ...reading }) => reading),
  {
    files: ['**/*.{ts,tsx}'],
    languageOptions: { parserOptions: { project: ['./tsconfig.json', './tsconfig.web.json'] } },
    rules: {
      '@typescript-eslint/no-floating-promises': [
        'error',
        { allowForKnownSafeCalls: [{ from: 'package', name: 'test', package: 'node:test' }] },
      ],
    },
  },
]);
