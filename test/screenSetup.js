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

// The virtual list waits for a layout, which no test has: here it draws all of its rows.
jest.mock('@legendapp/list/react-native', () => ({
  LegendList({ ref, ...props }) {
    const { createElement, useImperativeHandle } = jest.requireActual('react');
    const { FlatList } = jest.requireActual('react-native');
    useImperativeHandle(ref, () => ({ getState: () => ({ scroll: 0, positionAtIndex: () => 0 }) }));
    return createElement(FlatList, { ...props, initialNumToRender: props.data.length });
  },
}));

// Animations and gestures of the phone's own thread end at once and never begin by themselves.
jest.mock('react-native-worklets', () => require('react-native-worklets/lib/module/mock'));
require('react-native-gesture-handler/jestSetup');
