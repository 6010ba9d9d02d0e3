import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { Ref } from 'react';

import type { CameraRef } from '@/components/map/mapProps';
import { locateMap } from '@/lib/search/placeLookup';

import { PointPicker } from './PointPicker';

const mockMoves = jest.fn();
const mockPoint = { geometry: { type: 'Point', coordinates: [30.5, 60.1] } };

jest.mock('@/lib/search/placeLookup', () => ({ locateMap: jest.fn() }));
jest.mock('@/components/map/MapAppearance', () => ({ MapAppearance: () => null }));
jest.mock('@/components/map/PointAnnotation', () => ({ PointAnnotation: () => null }));
jest.mock('@/components/map/Camera', () => ({
  Camera({ ref }: { ref: Ref<Partial<CameraRef>> }) {
    const { useImperativeHandle } = jest.requireActual('react');
    useImperativeHandle(ref, () => ({ setCamera: mockMoves }));
    return null;
  },
}));
/** The map itself needs a phone; the rider's tap on it is a button here. */
jest.mock('@/components/map/MapView', () => ({
  MapView({ onPress, children }: { onPress: (feature: object) => void; children: object }) {
    const { Text, View } = jest.requireActual('react-native');
    return (
      <View>
        <Text onPress={() => onPress(mockPoint)}>Точка</Text>
        {children}
      </View>
    );
  },
}));

beforeEach(() => mockMoves.mockClear());

it('moves to where the phone is, unless the rider has chosen a point meanwhile', async () => {
  let arrive = (_: object) => {};
  jest
    .mocked(locateMap)
    .mockImplementation(() => new Promise((resolve) => (arrive = resolve as typeof arrive)));
  const onChange = jest.fn();
  render(<PointPicker onChange={onChange} initiallyOpen />);
  const locate = () => fireEvent.press(screen.getByText('Переместиться к моей позиции'));
  locate();
  await act(async () => arrive({ latitude: 55, longitude: 37 }));
  expect(mockMoves).toHaveBeenCalledTimes(1);

  locate();
  fireEvent.press(screen.getByText('Точка'));
  await act(async () => arrive({ latitude: 55, longitude: 37 }));
  expect(mockMoves).toHaveBeenCalledTimes(1);
  expect(onChange.mock.calls).toEqual([[60.1, 30.5]]);
});

it('says when the phone can’t be found, and changes nothing while it is disabled', async () => {
  jest.mocked(locateMap).mockRejectedValue(new Error('denied'));
  const onChange = jest.fn();
  const picker = render(
    <PointPicker latitude={1} longitude={2} onChange={onChange} initiallyOpen />,
  );
  expect(screen.getByText('1.00000, 2.00000')).toBeOnTheScreen();
  fireEvent.press(screen.getByText('Переместиться к моей позиции'));
  await screen.findByText('GPS недоступен. Выберите точку на карте вручную.');

  picker.rerender(<PointPicker latitude={1} longitude={2} onChange={onChange} disabled />);
  fireEvent.press(screen.getByText('Точка'));
  fireEvent.press(screen.getByText('Убрать точку'));
  expect(onChange).not.toHaveBeenCalled();
});
