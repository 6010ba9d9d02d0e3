import { act, renderHook } from '@testing-library/react-native';

import { placeItems, resetMapFilters } from '@/lib/map/buildMapItems';
import { placeWith } from '@/test/places';

import type { MapContent } from './useMapItems';
import { useMapSelection } from './useMapSelection';

const places = ['shown', 'hidden', 'over'].map((id) => placeWith({ id }));
const [shown, hidden, over] = placeItems({ places }, resetMapFilters()) as [never, never, never];
const KEYS = { shown: 'place:shown', hidden: 'place:hidden', over: 'place:over' };

/** The filters show one marker, the search knows two, and a link may lead to one that is over. */
function open() {
  const content = {
    items: [shown],
    documents: [
      { key: KEYS.shown, item: shown },
      { key: KEYS.hidden, item: hidden },
    ],
    eventItems: [over],
  } as unknown as MapContent;
  const { result, rerender } = renderHook(useMapSelection, { initialProps: content });
  const keys = () => result.current.items.map(({ id }) => id);
  return { result, rerender, content, keys };
}

it('keeps what the search found until the rider turns to something else', () => {
  const { result, keys } = open();
  act(() => result.current.invite({ key: KEYS.hidden, from: 'search' }));
  expect(result.current.selected?.key).toBe(KEYS.hidden);
  act(() => result.current.deselect());
  expect(keys()).toEqual(['shown', 'hidden']);
  act(() => result.current.select(KEYS.shown));
  expect(keys()).toEqual(['shown']);
});

it('shows what a link led to only as long as it is chosen', () => {
  const { result, keys } = open();
  act(() => result.current.invite({ key: KEYS.over, from: 'link' }));
  expect(keys()).toEqual(['shown', 'over']);
  act(() => result.current.deselect());
  expect(keys()).toEqual(['shown']);
});

it('lets go of a marker that is gone, and keeps a list that says the same', () => {
  const { result, rerender, content } = open();
  act(() => result.current.select(KEYS.shown));
  const before = result.current.items;
  rerender({ ...content, items: [{ ...content.items[0]! }] });
  expect(result.current.items).toBe(before);
  rerender({ ...content, items: [] });
  expect(result.current.selected).toBeNull();
  rerender(content);
  expect(result.current.selected).toBeNull();
});
