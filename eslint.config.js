const { defineConfig } = require('eslint/config');
const expo = require('eslint-config-expo/flat');

/** Whatever goes past `Tap` would take the second tap of a glove. */
const presses = {
  name: 'react-native',
  importNames: ['Pressable', 'TouchableOpacity', 'TouchableHighlight', 'TouchableWithoutFeedback'],
  message: 'Use Tap from components/ui.',
};

/** Imports point one way: screens → components → lib → lib/platform. */
const rooms = [
  { target: './components', from: ['./screens', './backend'] },
  { target: './lib', from: ['./screens', './components', './backend'] },
  { target: './lib/platform', from: './lib', except: ['./platform', './config'] },
  { target: './backend', from: ['./screens', './components'] },
  // The server comes to the same explored land as the phones, so it runs their code.
  { target: './backend', from: './lib', except: ['./exploration'] },
];

/** Node's own modules, packages, `@/…`, `./…`: a blank line after each group. */
const importOrder = {
  groups: ['builtin', 'external', 'internal', ['parent', 'sibling', 'index']],
  pathGroups: [{ pattern: '@/**', group: 'internal' }],
  pathGroupsExcludedImportTypes: [],
  'newlines-between': 'always',
};

/**
 * These take the time as their last argument, and the present when nobody gives one. What draws gives
 * all of so many: the React Compiler would keep the time of the first drawing.
 */
const takesTime = {
  activeRideSearch: 2,
  activitySummary: 3,
  buildMapItems: 3,
  canSendEventMessage: 2,
  eventEditingEnded: 2,
  eventFieldErrors: 2,
  eventHasEnded: 2,
  eventParticipationEnded: 2,
  filterEvents: 3,
  filterRaces: 3,
  finishLocalSession: 3,
  formatEventPeriod: 4,
  getMaintenanceItems: 2,
  groupMemberStatus: 5,
  hasMemberPosition: 2,
  mapMemberGroups: 3,
  memberStatus: 2,
  mergeActivity: 4,
  offerDeadline: 2,
  parseForecast: 2,
  parseForecastEnvelope: 2,
  pendingMessageStatus: 2,
  planGarageReminders: 4,
  requestedDatesError: 2,
  selectDiscoveryItems: 4,
  selectGarageOverview: 4,
  selectMapIntentItems: 4,
  selectUrgentGarageOverview: 4,
  unexpiredRiders: 2,
  validMeasurement: 2,
  validateEventInput: 2,
};

const timesOfDrawing = Object.entries(takesTime).map(([name, count]) => ({
  selector: `CallExpression[callee.name="${name}"][arguments.length<${count}]`,
  message: 'What draws takes the time from useNow and hands it on.',
}));

const clockDefaults = [
  'CallExpression[callee.name=/^(wallTime|serverTime|steadyTime|localToday)$/]',
  'CallExpression[callee.object.name="Date"][callee.property.name="now"]',
  'NewExpression[callee.name="Date"][arguments.length=0]',
].map((clock) => ({
  selector: `:function:not([id.name=/^(${Object.keys(takesTime).join('|')})$/]) > AssignmentPattern ${clock}`,
  message: 'Ask the caller for the time, or list the function among those that take it.',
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
    files: ['{components,screens}/**', 'lib/**/use*'],
    ignores: ['**/*.test.ts', '**/*.test.tsx'],
    rules: {
      'no-restricted-syntax': ['error', ...clockDefaults, standingZone, ...timesOfDrawing],
    },
  },
  {
    files: ['lib/**/*.ts'],
    // Tests import the local backend, which nothing in `lib` may do.
    ignores: ['**/*.test.ts'],
    rules: { 'import/no-cycle': ['error', { ignoreExternal: true }] },
  },
  {
    files: ['{components,lib,backend}/**'],
    ignores: ['**/*.test.ts', '**/*.test.tsx'],
    rules: { 'import/no-restricted-paths': ['error', { zones: rooms }] },
  },
  {
    files: ['components/**'],
    ignores: ['components/ui/Tap.tsx'],
    rules: { 'no-restricted-imports': ['error', { paths: [presses] }] },
  },
]);
