const { defineConfig } = require('eslint/config');
const expo = require('eslint-config-expo/flat');

/** Imports point one way: screens → components → lib → lib/platform. */
const rooms = [
  { files: ['components/**'], forbidden: ['@/screens/*', '@/backend/*'] },
  { files: ['lib/**'], forbidden: ['@/screens/*', '@/components/*', '@/backend/*'] },
  {
    files: ['lib/platform/**'],
    forbidden: [
      '@/screens/*',
      '@/components/*',
      '@/backend/*',
      '@/lib/*',
      '!@/lib/platform',
      '!@/lib/config',
    ],
  },
  {
    files: ['backend/**'],
    // The server comes to the same explored land as the phones, so it runs their code.
    forbidden: ['@/screens/*', '@/components/*', '@/lib/*', '!@/lib/exploration'],
  },
];

/** Node's own modules, packages, `@/…`, `./…`: a blank line after each group. */
const importOrder = {
  groups: ['builtin', 'external', 'internal', ['parent', 'sibling', 'index']],
  pathGroups: [{ pattern: '@/**', group: 'internal' }],
  pathGroupsExcludedImportTypes: [],
  'newlines-between': 'always',
};

/** Whoever forgets to say when would get the time of the first drawing, which the React Compiler keeps. */
const clockDefaults = [
  'CallExpression[callee.name=/^(wallTime|serverTime|steadyTime)$/]',
  'CallExpression[callee.object.name="Date"][callee.property.name="now"]',
  'NewExpression[callee.name="Date"][arguments.length=0]',
].map((clock) => ({
  selector: `AssignmentPattern ${clock}`,
  message: 'Ask the caller for the time: components have it from useNow, others from serverTime.',
}));

const standingZone = {
  selector:
    ':matches(Program, ExportNamedDeclaration) > VariableDeclaration > VariableDeclarator > NewExpression[callee.property.name="DateTimeFormat"]',
  message: 'It keeps the time zone of this moment, and riders travel: format with toLocaleString.',
};

module.exports = defineConfig([
  expo,
  {
    ignores: [
      'dist/',
      'android/',
      '.build/',
      '.data/',
      '.expo/',
      'expo-env.d.ts',
      'public/vendor/',
      '**/*.json',
    ],
  },
  {
    files: ['*.config.js', 'test/*.js'],
    languageOptions: { globals: { __dirname: 'readonly', jest: 'readonly' } },
  },
  {
    files: ['**/*.{js,mjs,ts,tsx}'],
    rules: { 'import/order': ['error', importOrder] },
  },
  {
    files: ['{components,lib,screens}/**'],
    rules: { 'no-restricted-syntax': ['error', ...clockDefaults, standingZone] },
  },
  {
    files: ['lib/**/*.ts'],
    // Tests import the local backend, which nothing in `lib` may do.
    ignores: ['**/*.test.ts'],
    rules: { 'import/no-cycle': ['error', { ignoreExternal: true }] },
  },
  ...rooms.map(({ files, forbidden }) => ({
    files,
    ignores: ['**/*.test.ts', '**/*.test.tsx'],
    rules: { 'no-restricted-imports': ['error', { patterns: [{ group: forbidden }] }] },
  })),
]);
