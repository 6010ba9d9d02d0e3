/*
 * Shows a list of pictures in an overlay with a title, a counter, arrows and optional zoom buttons
 * around the picture itself. The chosen index, the zoom and the measured area are held here and
 * handed down to `FullscreenPhoto`, which loads lazily. Its `onSelect` and the arrows both end in
 * `turn`. Zoom runs in a circle: a button calls `zoomTo` on the ref, and the scale comes back
 * through `onZoom` to update the buttons.
 */
import { lazy, Suspense, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { COLORS } from '@/lib/config/palette';

import { ErrorText } from './ErrorText';
import { IconButton } from './IconButton';
import { OverlayModal } from './OverlayModal';
import { Tap } from './Tap';
import { RADIUS, SPACE, TABULAR, TARGET, TYPE } from './tokens';
import { MOST_ZOOM, type ViewerPicture, type ZoomHandle } from './viewerPicture';

/** Gestures are a megabyte of code: pages with pictures open without it. */
const FullscreenPhoto = lazy(async () => {
  // A rejected import would make `lazy` throw to the nearest error boundary and take the close
  // button along. `lazy` keeps its first result, so after a failure the message stays until the
  // page is loaded anew, as its text says.
  try {
    return { default: (await import('./FullscreenPhoto')).FullscreenPhoto };
  } catch {
    return { default: OutOfReach };
  }
});

/**
 * Takes the place of `FullscreenPhoto` and ignores its props, the ref among them:
 * `picture.current` stays null, and the zoom buttons do nothing.
 */
function OutOfReach() {
  return (
    <View style={sheet.waiting}>
      <ErrorText text="Нет сети. Обновите страницу, чтобы рассмотреть фото." />
    </View>
  );
}

interface PictureViewerProps {
  /**
   * Both the visible heading and the label of the modal.
   */
  title: string;
  pictures: readonly ViewerPicture[];
  /** Which of them shows first. */
  initialIndex?: number;
  /** For a page that shows the same picture below. */
  onIndexChange?: (index: number) => void;
  /** The viewer never closes itself: the caller stops rendering it. */
  onClose: () => void;
  /**
   * Read out for the cross and for `closeText` alike.
   */
  closeLabel?: string;
  /** Stands before "2 из 5", which then counts a single picture, too. */
  countWord?: string;
  /** A word in place of the cross. */
  closeText?: string;
  /** Labels of the zoom buttons, for pictures that are mostly looked at closely. */
  zoomButtons?: { less: string; reset: string; more: string };
  hint?: string;
}

/**
 * Pictures over the whole screen, to zoom into and to swipe through. Render it inside an
 * `OverlayPresence`, so that it can play its exit.
 */
export function PictureViewer({
  title,
  pictures,
  initialIndex = 0,
  onIndexChange,
  onClose,
  closeLabel = 'Закрыть фото',
  countWord,
  closeText,
  zoomButtons,
  hint,
}: PictureViewerProps) {
  const insets = useSafeAreaInsets();
  // `initialIndex` counts on the first render only; a later change of the prop does not turn the
  // page.
  const [chosen, setChosen] = useState(initialIndex);
  const [zoom, setZoom] = useState(1);
  const [area, setArea] = useState({ width: 0, height: 0 });
  // The buttons go to whole steps through this handle: from 2.4, minus asks for ceil(2.4) - 1 = 2
  // and plus for floor(2.4) + 1 = 3. From exactly 2 they ask for 1 and 3, and the results are held
  // between 1 and `MOST_ZOOM`.
  const picture = useRef<ZoomHandle>(null);
  // The list may have become shorter meanwhile.
  const index = Math.max(0, Math.min(chosen, pictures.length - 1));
  // The zoom goes back to 1 together with the index, so that the buttons do not show the scale of
  // the picture just left.
  const turn = (to: number) => {
    setChosen(to);
    setZoom(1);
    onIndexChange?.(to);
  };
  // An empty list still gives index 0, as min(chosen, -1) is raised to 0, and there is no picture
  // at that place.
  const caption = pictures[index]?.caption;
  // The counter shows for several pictures, or for a single one with `countWord`. The arrows need
  // several and are disabled at either end, which keeps `index - 1` and `index + 1` inside the
  // list.
  return (
    <OverlayModal
      label={title}
      motion="fade"
      backdropColor={COLORS.background}
      supportedOrientations={['portrait', 'landscape']}
      onRequestClose={onClose}
    >
      <View
        accessibilityViewIsModal
        style={[
          sheet.viewer,
          {
            paddingTop: insets.top + SPACE.s,
            paddingBottom: insets.bottom + SPACE.s,
            paddingLeft: insets.left,
            paddingRight: insets.right,
          },
        ]}
      >
        <View style={sheet.bar}>
          <Text accessibilityRole="header" numberOfLines={2} style={sheet.title}>
            {title}
          </Text>
          {closeText ? (
            <ZoomButton text={closeText} label={closeLabel} onPress={onClose} />
          ) : (
            <IconButton raised icon="close" label={closeLabel} onPress={onClose} />
          )}
        </View>
        <View
          onLayout={({ nativeEvent: { layout } }) => {
            // The size is also the key of `FullscreenPhoto`: when 390 by 600 becomes 800 by 250,
            // it mounts afresh and loses its inner state, so the zoom kept here starts over, too.
            // Until the first layout the width is 0 and nothing is mounted.
            setArea({ width: layout.width, height: layout.height });
            setZoom(1);
          }}
          style={sheet.area}
        >
          <Suspense
            fallback={
              <View style={sheet.waiting}>
                <ActivityIndicator color={COLORS.accent} size="large" />
              </View>
            }
          >
            {area.width > 0 ? (
              <FullscreenPhoto
                key={`${area.width} ${area.height}`}
                ref={picture}
                {...area}
                photos={pictures}
                index={index}
                zoomed={zoom > 1}
                onSelect={turn}
                onZoom={setZoom}
                onClose={onClose}
              />
            ) : null}
          </Suspense>
        </View>
        {caption ? <Text style={sheet.caption}>{caption}</Text> : null}
        {pictures.length > 1 || countWord ? (
          <View style={sheet.controls}>
            {pictures.length > 1 ? (
              <IconButton
                icon="back"
                label="Предыдущее фото"
                quick
                disabled={index === 0}
                onPress={() => turn(index - 1)}
              />
            ) : null}
            <Text accessibilityLiveRegion="polite" style={sheet.count}>
              {countWord ? `${countWord} ` : ''}
              {index + 1} из {pictures.length}
            </Text>
            {pictures.length > 1 ? (
              <IconButton
                icon="forward"
                label="Следующее фото"
                quick
                disabled={index === pictures.length - 1}
                onPress={() => turn(index + 1)}
              />
            ) : null}
          </View>
        ) : null}
        {zoomButtons ? (
          <View style={sheet.controls}>
            <ZoomButton
              text="−"
              label={zoomButtons.less}
              disabled={zoom <= 1}
              onPress={() => picture.current?.zoomTo(Math.max(1, Math.ceil(zoom) - 1))}
            />
            <ZoomButton
              text={`${Math.round(zoom)}×`}
              label={zoomButtons.reset}
              onPress={() => picture.current?.zoomTo(1)}
            />
            <ZoomButton
              text="+"
              label={zoomButtons.more}
              disabled={zoom >= MOST_ZOOM}
              onPress={() => picture.current?.zoomTo(Math.min(MOST_ZOOM, Math.floor(zoom) + 1))}
            />
          </View>
        ) : null}
        {hint ? <Text style={sheet.hint}>{hint}</Text> : null}
      </View>
    </OverlayModal>
  );
}

interface ZoomButtonProps {
  text: string;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

/**
 * Serves as the close button as well, when `closeText` is given.
 */
function ZoomButton({ text, label, disabled = false, onPress }: ZoomButtonProps) {
  return (
    <Tap
      quick
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={sheet.button}
    >
      <Text style={[TYPE.title, TABULAR]}>{text}</Text>
    </Tap>
  );
}

/**
 * `area` gets the height that the bar, the caption and the controls leave, so a change in those
 * alters the measured size. The least width of `count` keeps the arrows from moving while the
 * numbers are short.
 */
const sheet = StyleSheet.create({
  viewer: { flex: 1, gap: SPACE.s },
  area: { flex: 1 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, paddingHorizontal: SPACE.l },
  title: { ...TYPE.title, flex: 1 },
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  caption: { ...TYPE.body, textAlign: 'center', paddingHorizontal: SPACE.l },
  hint: { ...TYPE.caption, textAlign: 'center', paddingHorizontal: SPACE.l },
  controls: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.m,
  },
  count: { ...TYPE.strong, ...TABULAR, minWidth: 72, textAlign: 'center' },
  button: {
    minWidth: 64,
    minHeight: TARGET.least,
    paddingHorizontal: SPACE.l,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
});
