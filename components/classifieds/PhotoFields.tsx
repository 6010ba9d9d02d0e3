/*
 * Lays out a listing's photos as tiles that can be added, removed and put into order by dragging
 * or by accessibility actions. The parent owns the order; the component keeps only the measured
 * tile layouts and the drag in progress. A touch runs `begin`, then `follow` on each move, and
 * finishes in `drop`, or in `end` when the system takes the touch away. During a drag the tiles
 * keep their render order and are only shifted by transforms, and `reorder` is called once, on
 * release.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import {
  StyleSheet,
  Text,
  View,
  type AccessibilityActionEvent,
  type GestureResponderEvent,
} from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { MAX_PHOTOS, photoKey } from '@/lib/classifieds/listing';
import { moved, nearestPlace, type TileLayout } from '@/lib/classifieds/photoOrder';
import { COLORS } from '@/lib/config/palette';

import { ListingPhoto } from './ListingPhoto';

interface PhotoFieldsProps {
  photos: readonly string[];
  busy: boolean;
  error?: string;
  add: () => void;
  remove: (photo: string) => void;
  reorder: (photos: string[]) => void;
  /** The page must not scroll while a photo follows the finger. */
  onDragging: (isDragging: boolean) => void;
}

/**
 * One drag in progress: the page coordinates where it began, the finger's distance from there, and
 * an index into `photos`.
 */
interface Drag {
  /**
   * Kept as the photo and not as its index, so the tile is found again if `photos` changes during
   * the drag.
   */
  photo: string;
  startX: number;
  startY: number;
  dx: number;
  dy: number;
  /** Where the photo would go now. */
  target: number;
}

/** A listing's photos, to add, remove and put into order. */
export function PhotoFields(props: PhotoFieldsProps) {
  const { photos, busy, error, add, remove, reorder, onDragging } = props;
  // Filled by `onLayout`, with a new Map each time so that React sees a change. Entries of removed
  // photos remain, but only keys of current photos are looked up.
  const [layouts, setLayouts] = useState<ReadonlyMap<string, TileLayout>>(new Map());
  const [drag, setDrag] = useState<Drag | null>(null);
  // Reads the latest `drag` at unmount. Without this call, leaving in the middle of a drag would
  // never tell the page that it may scroll again.
  const stopDragging = useEffectEvent(() => {
    if (drag) onDragging(false);
  });
  useEffect(() => () => stopDragging(), []);

  // Slot i holds the layout of the tile at index i, or undefined until that tile has been
  // measured.
  const places = photos.map((photo) => layouts.get(photoKey(photo)));
  // Is -1 when nothing is dragged, or when the dragged photo has been removed in the meantime.
  const dragged = drag ? photos.indexOf(drag.photo) : -1;
  // The order as it would be after a drop now. With photos A, B, C and A held over the last slot,
  // this is B, C, A while `photos` stays unchanged.
  const shown = drag && dragged >= 0 ? moved(photos, dragged, drag.target) : photos;

  const begin = (photo: string, { nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    // A tile that hasn't been measured can't be dragged: `drag` stays null, so `follow` and `drop`
    // do nothing for this touch.
    if (!layouts.has(photoKey(photo))) return;
    const target = photos.indexOf(photo);
    setDrag({ photo, startX: pageX, startY: pageY, dx: 0, dy: 0, target });
    onDragging(true);
  };
  // Returns the new drag as well as storing it, because the state isn't updated until the next
  // render and `drop` needs the final target at once.
  const follow = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent): Drag | null => {
    if (!drag) return null;
    const [dx, dy] = [pageX - drag.startX, pageY - drag.startY];
    const next = { ...drag, dx, dy, target: nearestPlace(places, dragged, dx, dy) };
    setDrag(next);
    return next;
  };
  // Also handles a touch taken away by the system: the tiles return to their places and the order
  // stays as it was.
  const end = () => {
    setDrag(null);
    onDragging(false);
  };
  // Counts the release point as one last move. The drag is then cleared in any case, while
  // `reorder` runs only if the photo is still there and its place has changed.
  const drop = (event: GestureResponderEvent) => {
    const last = follow(event);
    if (!last) return;
    end();
    // `busy` is tested again because it may have become true after the touch began.
    if (!busy && dragged >= 0 && last.target !== dragged) {
      reorder(moved(photos, dragged, last.target));
    }
  };

  /** How far a tile lies from its own place while the photos make room. */
  const offsetOf = (photo: string) => {
    // The held tile follows the finger exactly and doesn't snap to its target slot.
    if (drag?.photo === photo) return { x: drag.dx, y: drag.dy };
    const own = layouts.get(photoKey(photo));
    // The slot this photo would take. If A lies at x 0 and B at x 100, dragging A past B puts B
    // into slot 0, so B shifts by 0 - 100 = -100.
    const taken = places[shown.indexOf(photo)];
    return own && taken ? { x: taken.x - own.x, y: taken.y - own.y } : { x: 0, y: 0 };
  };
  return (
    <View style={sheet.field}>
      <Text style={TYPE.caption}>
        Фотографии · {photos.length}/{MAX_PHOTOS}
      </Text>
      {photos.length > 1 ? (
        <Text style={TYPE.caption}>Перетащите фото, чтобы изменить порядок. Первое — обложка.</Text>
      ) : null}
      <View style={sheet.tiles}>
        {photos.map((photo, index) => {
          const offset = offsetOf(photo);
          // The badge uses the place in the previewed order, so the cover mark moves from tile to
          // tile during the drag, before anything is saved.
          const place = shown.indexOf(photo);
          const isDragged = drag?.photo === photo;
          return (
            <View
              key={photoKey(photo)}
              {...orderActions(photos, index, busy, reorder)}
              onLayout={({ nativeEvent: { layout } }) =>
                setLayouts((known) => new Map(known).set(photoKey(photo), layout))
              }
              onStartShouldSetResponder={() => !busy && photos.length > 1}
              onResponderGrant={(event) => {
                begin(photo, event);
                // Android's scroll view would take the touch at its first movement.
                return true;
              }}
              onResponderMove={follow}
              onResponderRelease={drop}
              onResponderTerminate={end}
              onResponderTerminationRequest={() => false}
              style={[
                sheet.tile,
                { transform: [{ translateX: offset.x }, { translateY: offset.y }] },
                isDragged && sheet.dragged,
              ]}
            >
              <View style={sheet.picture}>
                <ListingPhoto photo={photo} />
              </View>
              <Text maxFontSizeMultiplier={1.2} style={sheet.badge}>
                {place === 0 ? 'Обложка' : place + 1}
              </Text>
              <Tap
                accessibilityLabel={`Убрать фото ${index + 1}`}
                disabled={busy || !!drag}
                onPress={() => remove(photo)}
                style={sheet.remove}
              >
                <View style={sheet.cross}>
                  <Icon name="close" size={14} />
                </View>
              </Tap>
            </View>
          );
        })}
        {photos.length < MAX_PHOTOS ? (
          <AddTile busy={busy} disabled={busy || !!drag} onPress={add} />
        ) : null}
      </View>
      <ErrorText small text={error} />
    </View>
  );
}

/**
 * These are the action names that React Native gives to adjustable elements, so a screen reader's
 * usual gestures for raising and lowering a value move the photo.
 */
const EARLIER = { name: 'decrement', label: 'Переместить раньше' };
const LATER = { name: 'increment', label: 'Переместить позже' };

/** The same without a finger on the photo. */
function orderActions(
  photos: readonly string[],
  index: number,
  busy: boolean,
  reorder: (photos: string[]) => void,
) {
  const last = photos.length - 1;
  // Leaves out moves that lead nowhere: of three photos the first offers only later, the middle
  // one both, the last only earlier. A single photo offers none.
  const actions = [...(index > 0 ? [EARLIER] : []), ...(index < last ? [LATER] : [])];
  return {
    accessible: true,
    accessibilityRole: 'adjustable' as const,
    accessibilityLabel: `Фото ${index + 1}`,
    accessibilityValue: {
      text: index === 0 ? 'Обложка' : `Позиция ${index + 1} из ${photos.length}`,
    },
    accessibilityActions: busy ? [] : actions,
    onAccessibilityAction({ nativeEvent: { actionName } }: AccessibilityActionEvent) {
      // Any action other than `LATER` counts as one step back. At index 0 that gives -1, which the
      // range test below ignores.
      const to = index + (actionName === LATER.name ? 1 : -1);
      if (!busy && to >= 0 && to <= last) reorder(moved(photos, index, to));
    },
  };
}

interface AddTileProps {
  /**
   * Chooses the loading text, while `disabled` is also true during a drag, when nothing is being
   * loaded.
   */
  busy: boolean;
  disabled: boolean;
  onPress: () => void;
}

function AddTile({ busy, disabled, onPress }: AddTileProps) {
  return (
    <Tap
      accessibilityLabel="Добавить фото из галереи"
      accessibilityState={{ busy }}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.tile, sheet.add]}
    >
      <Icon name="camera" color={COLORS.accent} />
      <Text maxFontSizeMultiplier={1.2} style={TYPE.caption}>
        {busy ? 'Загрузка…' : 'Добавить'}
      </Text>
    </Tap>
  );
}

/**
 * The remove button is a 44-point target pushed 8 points out of the corner, so its centre lies 22
 * - 8 = 14 points inside. The visible cross is 14 + 2 × 5 = 24 points wide and therefore stays
 * within the tile.
 */
const sheet = StyleSheet.create({
  field: { gap: SPACE.s },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.m },
  tile: { width: 90, height: 80 },
  picture: {
    ...StyleSheet.absoluteFill,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.surfaceLight,
    overflow: 'hidden',
  },
  dragged: { zIndex: 1, elevation: 6, opacity: 0.85 },
  badge: {
    ...TYPE.caption,
    position: 'absolute',
    left: 4,
    bottom: 4,
    paddingHorizontal: 6,
    borderRadius: 6,
    color: COLORS.text,
    backgroundColor: '#111111CC',
    overflow: 'hidden',
  },
  remove: {
    position: 'absolute',
    top: -8,
    right: -8,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  cross: { padding: 5, borderRadius: RADIUS.pill, backgroundColor: '#111111CC' },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    borderRadius: RADIUS.small,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
});
