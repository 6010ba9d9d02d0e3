/*
 * A square strip of photos that can be swiped, stepped through with buttons or opened in a
 * full-screen viewer. One index serves them all: swiping sets it from the scroll offset, while the
 * buttons, a press on a photo and the viewer go through select, which moves the strip as well. The
 * viewer thus starts at the photo that was pressed, and the strip already stands at the last one
 * viewed when it closes.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { PictureViewer } from '@/components/ui/PictureViewer';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { photoKey } from '@/lib/classifieds/listing';
import { COLORS } from '@/lib/config/palette';

import { ListingPhoto } from './ListingPhoto';

/** A listing's photos, one beside the other; a press opens them over the whole screen. */
export function ListingGallery({ photos }: { photos: readonly string[] }) {
  const frame = useRef<View>(null);
  const strip = useRef<ScrollView>(null);
  // Zero until the frame has been measured. The strip is not rendered before that, since its pages
  // take their size from this width and the scroll handler divides by it.
  const [width, setWidth] = useState(0);
  const [index, setIndex] = useState(0);
  const [isOpen, setOpen] = useState(false);
  // Stays below the hooks, which must run in the same order on every render, with photos or
  // without.
  if (photos.length === 0) return null;

  // Keeps an index within the photos: of three, a wanted 3 becomes 2 and -1 becomes 0.
  const limit = (wanted: number) => Math.max(0, Math.min(wanted, photos.length - 1));
  const select = (wanted: number) => {
    const next = limit(wanted);
    setIndex(next);
    // Pages are as wide as the frame: at a width of 360, photo 2 begins at 720.
    strip.current?.scrollTo({ x: next * width, animated: false });
  };
  // While scrolling, the nearest page counts: an offset of 500 at a width of 360 is 1.39 and
  // rounds to 1. Bouncing past either end would give an index with no photo, so limit applies here
  // too.
  return (
    <View>
      <View
        ref={frame}
        tabIndex={-1}
        style={sheet.frame}
        onLayout={({ nativeEvent: { layout } }) => {
          setWidth(layout.width);
          // A new width, as after a rotation, moves the page borders, and the old offset would
          // fall between two photos. On the first layout there is no strip yet and the call is
          // skipped.
          strip.current?.scrollTo({ x: index * layout.width, animated: false });
        }}
      >
        {width > 0 ? (
          <ScrollView
            ref={strip}
            horizontal
            pagingEnabled
            showsHorizontalScrollIndicator={false}
            scrollEventThrottle={32}
            onScroll={({ nativeEvent }) =>
              setIndex(limit(Math.round(nativeEvent.contentOffset.x / width)))
            }
          >
            {photos.map((photo, position) => (
              <Tap
                key={photoKey(photo)}
                accessibilityLabel={`Открыть фото ${position + 1} на весь экран`}
                onPress={() => {
                  // Done before opening, because the viewer takes its initial index from this
                  // state.
                  select(position);
                  // What has the focus gets it back in the end. The browser would scroll to this
                  // photo then, although another one is looked at.
                  frame.current?.focus();
                  setOpen(true);
                }}
                style={{ width, height: width }}
              >
                <ListingPhoto photo={photo} />
              </Tap>
            ))}
          </ScrollView>
        ) : null}
        <View style={sheet.enlarge}>
          <Icon name="enlarge" size={18} />
        </View>
      </View>
      <View style={sheet.controls}>
        {photos.length > 1 ? (
          <IconButton
            icon="back"
            label="Предыдущее фото"
            quick
            disabled={index === 0}
            onPress={() => select(index - 1)}
          />
        ) : null}
        <Text accessibilityLiveRegion="polite" style={sheet.count}>
          Фото {index + 1} из {photos.length}
        </Text>
        {photos.length > 1 ? (
          <IconButton
            icon="forward"
            label="Следующее фото"
            quick
            disabled={index === photos.length - 1}
            onPress={() => select(index + 1)}
          />
        ) : null}
      </View>
      <OverlayPresence>
        {isOpen ? (
          <PictureViewer
            title="Фотографии"
            closeLabel="Закрыть фотографии"
            countWord="Фото"
            pictures={photos.map((source, position) => ({
              key: photoKey(source),
              source,
              label: `Фото ${position + 1}`,
            }))}
            initialIndex={index}
            onIndexChange={select}
            onClose={() => setOpen(false)}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({
  frame: {
    width: '100%',
    aspectRatio: 1,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
  enlarge: {
    position: 'absolute',
    right: SPACE.m,
    bottom: SPACE.m,
    padding: SPACE.s,
    borderRadius: RADIUS.pill,
    backgroundColor: '#111111AA',
    pointerEvents: 'none',
  },
  controls: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACE.m },
  count: { ...TYPE.caption, ...TABULAR, minHeight: 24, paddingTop: SPACE.xs },
});
