/*
 * Shows photos as a horizontal pager with a counter and two arrows. `PhotoCarousel` measures its
 * frame first, and `Pages` mounts only once the width is known, since the page size and the scroll
 * offsets depend on it. The scroll position decides the page number: the arrows just scroll, and
 * `onScroll` sets `page` for swipes and arrows alike.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { IconButton } from '@/components/ui/IconButton';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { Photo } from '../kit/Photo';

/** Photos to swipe through, one at a time. */
export function PhotoCarousel({ paths }: { paths: readonly string[] }) {
  // Zero means not measured yet. The width is also the key of `Pages`, so a rotation that changes
  // it mounts a new strip at the first photo instead of keeping an offset counted in the old
  // width.
  const [width, setWidth] = useState(0);
  if (paths.length === 0) return null;
  return (
    <View style={sheet.frame} onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}>
      {width > 0 ? <Pages key={width} paths={paths} width={width} /> : null}
    </View>
  );
}

/**
 * Paths serve as keys, so the same one must not occur twice.
 */
function Pages({ paths, width }: { paths: readonly string[]; width: number }) {
  const strip = useRef<ScrollView>(null);
  const [page, setPage] = useState(0);
  // Is 0 for a single photo, which turns off scrolling and hides the bar.
  const last = paths.length - 1;
  // With photos 300 wide and `page` at 1, `turn(1)` scrolls to x = 600. On the way an offset of
  // 460 gives about 1.53, which rounds to page 2. The clamp in `onScroll` keeps the page within 0
  // and `last` when the strip bounces past an end.
  const turn = (pages: number) =>
    strip.current?.scrollTo({ x: (page + pages) * width, animated: true });
  const position = `Фотография ${page + 1} из ${paths.length}`;
  return (
    <>
      <ScrollView
        ref={strip}
        horizontal
        pagingEnabled
        scrollEnabled={last > 0}
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={({ nativeEvent: { contentOffset } }) =>
          setPage(Math.max(0, Math.min(last, Math.round(contentOffset.x / width))))
        }
      >
        {paths.map((path, index) => (
          <View key={path} style={{ width }}>
            <Photo cover path={path} label={`Фотография ${index + 1} из ${paths.length}`} />
          </View>
        ))}
      </ScrollView>
      {last > 0 ? (
        <View style={sheet.bar}>
          <IconButton
            icon="back"
            label="Предыдущее фото"
            quick
            disabled={page === 0}
            onPress={() => turn(-1)}
          />
          <Text accessibilityLabel={position} accessibilityLiveRegion="polite" style={sheet.count}>
            {page + 1} / {paths.length}
          </Text>
          <IconButton
            icon="forward"
            label="Следующее фото"
            quick
            disabled={page === last}
            onPress={() => turn(1)}
          />
        </View>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  frame: {
    width: '100%',
    aspectRatio: 4 / 3,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
  bar: {
    position: 'absolute',
    bottom: SPACE.s,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: '#111111CC',
  },
  count: { ...TYPE.strong, ...TABULAR },
});
