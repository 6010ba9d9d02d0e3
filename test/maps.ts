import { fireEvent, screen } from '@testing-library/react-native';
import type { ReactTestInstance } from 'react-test-renderer';

const NATIVE_MAP = 'RNMBXMapView' as never;

/** Gives the map on the screen its size: only then the phone's map shows what is on it. */
export function layOutMap(width = 390, height = 844): ReactTestInstance {
  for (const view of screen.root.findAll(({ props }) => typeof props.onLayout === 'function')) {
    if (view.findAllByType(NATIVE_MAP).length) continue;
    fireEvent(view, 'layout', { nativeEvent: { layout: { width, height } } });
  }
  return screen.root.findByType(NATIVE_MAP);
}
