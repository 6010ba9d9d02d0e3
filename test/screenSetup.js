// Runs before each test file of the `screens` project.

// A phone without a notch, so that screens need no provider around them.
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);

// A keyboard that never covers anything.
jest.mock('react-native-keyboard-controller', () =>
  require('react-native-keyboard-controller/jest'),
);

// What the map's native half hands to its JavaScript half; the map views themselves stay empty.
require('@rnmapbox/maps/setup-jest');
