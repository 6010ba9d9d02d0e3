import { fireEvent, render, screen } from '@testing-library/react-native';

import { openedUrls } from '@/test/platform/links';

import { MessageText } from './MessageText';

test.each([
  ['Трек: https://example.org/a?b=1&c=(2)_3.', ['https://example.org/a?b=1&c=(2)_3']],
  [
    '«http://лес.рф», потом https://example.org/ключ!',
    ['http://лес.рф', 'https://example.org/ключ'],
  ],
  ['Едем по 10.5 км/ч, javascript:alert(1) и ftp://a.b', []],
])('opens the links in "%s"', (text, links) => {
  render(<MessageText text={text} />);
  expect(screen.getByText(text)).toBeTruthy();
  const before = openedUrls().length;
  for (const link of screen.queryAllByRole('link')) fireEvent.press(link);
  expect(openedUrls().slice(before)).toEqual(links);
});

test('opens a link once when a glove taps it twice', () => {
  render(<MessageText text="https://example.org" />);
  const before = openedUrls().length;
  const finger = { nativeEvent: { pageX: 100, pageY: 100 } };
  fireEvent.press(screen.getByRole('link'), finger);
  fireEvent.press(screen.getByRole('link'), finger);
  expect(openedUrls().slice(before)).toEqual(['https://example.org']);
});
