/*
 * Checks how bundled and downloaded pictures are merged. Only "race" is downloaded, under the
 * prefix "v7-": the plain name keeps the bundled picture, "v7-race" gets the file, and
 * "v7-motorcycle_shop" falls back to the bundled one.
 */
import { render, screen } from '@testing-library/react-native';

import { useMapIcons } from '@/lib/map/mapIcons';

import { MAP_MARKER_IMAGES, MapMarkerImages } from './MapMarkerImages';

jest.mock('./Images', () => ({
  Images: jest.requireActual<typeof import('react-native')>('react-native').View,
}));

it('draws a kind that the downloaded icons do not know with the own picture', () => {
  const file = { uri: 'file:///race.png' };
  useMapIcons.setState({ prefix: 'v7-', files: { race: file } as never });
  render(<MapMarkerImages />);
  const { images } = screen.root.props as { images: Record<string, unknown> };
  expect(images).toMatchObject({
    race: MAP_MARKER_IMAGES.race,
    'v7-race': file,
    'v7-motorcycle_shop': MAP_MARKER_IMAGES.motorcycle_shop,
  });
});
