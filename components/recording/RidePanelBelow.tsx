/*
 * Draws the ride panel below the map, with details that open by a press or a drag. One animated
 * height drives the details: a drag sets it directly, and once the finger lets go an effect moves
 * it to fully open or closed. The owner holds `expanded`; this component asks for changes through
 * `onExpand` and keeps just what belongs to the gesture and the layout. Heights are measured after
 * layout, so the details never claim more than the window leaves them.
 */
import { useEffect, useRef, useState } from 'react';
import {
  Animated,
  Platform,
  ScrollView,
  StyleSheet,
  Text,
  View,
  type LayoutChangeEvent,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useReducedMotion } from '@/components/ui/useReducedMotion';
import { COLORS } from '@/lib/config/palette';
import { after } from '@/lib/platform/clock';
import { useWindowSize } from '@/lib/platform/windowSize';
import {
  isVerticalDrag,
  mostPanelHeight,
  opensAfterDrag,
  pullsDetailsDown,
  type Drag,
} from '@/lib/recording/panelDrag';
import { formatRideKilometres, formatRideTime } from '@/lib/recording/rideStats';

import { Metric } from './Metric';
import type { RidePanelProps } from './RidePanel';
import { RidePanelActions } from './RidePanelActions';
import { useVerticalDrag } from './useVerticalDrag';

const SNAP_MS = 200;

/** The browser would scroll the page with the same finger. */
const DRAGGED =
  Platform.OS === 'web' ? ({ touchAction: 'none', userSelect: 'none' } as ViewStyle) : undefined;

/**
 * The estimate serves the first render, before anything is laid out. Each layout event then
 * replaces it, so a larger font or a wrapped line also corrects the room for the details.
 */
function useMeasuredHeight(estimate: number) {
  const [height, setHeight] = useState(estimate);
  return [
    height,
    ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height),
  ] as const;
}

/** The panel under the map; its details are dragged open and closed. */
export function RidePanelBelow({
  expanded,
  onExpand,
  elapsed,
  distance,
  speed,
  children,
  ...actions
}: Omit<RidePanelProps, 'landscape'>) {
  const insets = useSafeAreaInsets();
  const window = useWindowSize();
  const reducedMotion = useReducedMotion();
  const [dragAreaHeight, onDragAreaLayout] = useMeasuredHeight(116);
  const [actionsHeight, onActionsLayout] = useMeasuredHeight(76);
  const [contentHeight, setContentHeight] = useState(300);
  const [dragging, setDragging] = useState(false);

  const spaceBelow = Math.max(insets.bottom, SPACE.m);
  // What remains for the details after the fixed parts. With a limit of 600, the estimates of 116
  // and 76, and 12 below, that is 600 - 116 - 76 - 12 = 396.
  const room =
    mostPanelHeight(window.height, insets.top) - dragAreaHeight - actionsHeight - spaceBelow;
  // The details take their content's height if it fits, and otherwise scroll within the room:
  // content of 300 gets 300 out of 396, but 250 out of 250. A window too low for the fixed parts
  // gives 0, not a negative height.
  const detailHeight = Math.min(contentHeight, Math.max(0, room));

  // Created once, at its final height, so a panel that mounts open doesn't slide in. Later changes
  // reach it through the effect below.
  const [height] = useState(() => new Animated.Value(expanded ? detailHeight : 0));
  const heightAtStart = useRef(0);
  const scrollOffset = useRef(0);
  /** A mouse that drags the handle also clicks it, right after it was let go. */
  const isClickOfDrag = useRef(false);

  // Stays out of the way while a finger holds the panel. `dragging` is a dependency because a drag
  // may end with `expanded` unchanged, and the panel must still settle from where it was let go.
  useEffect(() => {
    if (dragging) return;
    const toValue = expanded ? detailHeight : 0;
    // A setting that is not known yet counts as reduced motion: without a definite false the
    // height jumps.
    if (reducedMotion !== false) {
      height.setValue(toValue);
      return;
    }
    // Height is a layout property, which the native driver can't animate.
    const snap = Animated.timing(height, { toValue, duration: SNAP_MS, useNativeDriver: false });
    snap.start();
    return () => snap.stop();
  }, [dragging, expanded, detailHeight, height, reducedMotion]);

  // `dy` grows downwards, so moving up adds height. From 100 with 300 available, a `dy` of -50
  // gives 150, 130 gives 0 and -250 stops at 300.
  const draggedHeight = (dy: number) =>
    Math.min(detailHeight, Math.max(0, heightAtStart.current - dy));
  const endDrag = () => {
    setDragging(false);
    // The click of a mouse comes just after the release. Clearing the flag at once would let that
    // click toggle the panel the drag has just moved.
    after(0, () => (isClickOfDrag.current = false));
  };
  const drag = {
    onStart: () => {
      // Catches a panel that is still settling: the animation stops and the drag goes on from the
      // height it had reached, without a jump.
      height.stopAnimation((value) => {
        heightAtStart.current = value;
      });
      isClickOfDrag.current = true;
      setDragging(true);
    },
    onMove: (dy: number) => height.setValue(draggedHeight(dy)),
    onEnd: (release: { dy: number; velocity: number }) => {
      endDrag();
      // Position and speed of the release decide together, and the height is worked out from the
      // last `dy` with the same limits as during the move.
      onExpand(opensAfterDrag(release, draggedHeight(release.dy), detailHeight));
    },
    onCancel: endDrag,
  };
  // Both areas move the same height but start under different conditions. The figures take any
  // vertical drag; the details also look at the scroll position, so that scrolling their content
  // is not mistaken for closing the panel.
  const figuresDrag = useVerticalDrag({ ...drag, takes: isVerticalDrag });
  const detailsDrag = useVerticalDrag({
    ...drag,
    takes: (moved: Drag) => pullsDetailsDown(moved, scrollOffset.current),
  });

  // Closed details stay mounted at height 0, so they must be hidden from touches and screen
  // readers. They count as shown from the start of a drag.
  const shown = expanded || dragging;
  return (
    <View style={[sheet.panel, { paddingBottom: spaceBelow }]}>
      <View {...figuresDrag} onLayout={onDragAreaLayout} style={[sheet.dragArea, DRAGGED]}>
        <Tap
          accessibilityLabel={expanded ? 'Свернуть панель' : 'Развернуть статистику заезда'}
          accessibilityHint="Также можно потянуть панель вверх или вниз"
          accessibilityState={{ expanded }}
          aria-expanded={expanded}
          onPress={() => {
            if (!isClickOfDrag.current) onExpand(!expanded);
          }}
          style={sheet.handle}
        >
          <View style={sheet.grip} />
          <Text maxFontSizeMultiplier={1.5} style={sheet.handleText}>
            {expanded ? 'Свернуть ⌄' : 'Статистика заезда ⌃'}
          </Text>
        </Tap>
        <View style={sheet.figures}>
          <Metric label="Время записи" value={formatRideTime(elapsed)} />
          <Metric label="Расстояние" value={`${formatRideKilometres(distance)} км`} />
          <Metric label="Скорость" value={speed} />
        </View>
      </View>
      <Animated.View
        {...detailsDrag}
        pointerEvents={shown ? 'auto' : 'none'}
        aria-hidden={!shown}
        importantForAccessibility={shown ? 'auto' : 'no-hide-descendants'}
        style={[sheet.details, { height }]}
      >
        <ScrollView
          bounces={false}
          overScrollMode="never"
          scrollEnabled={expanded && !dragging}
          scrollEventThrottle={16}
          onScroll={({ nativeEvent }) => {
            // Kept in a ref because the gesture reads it when a finger moves; state would render
            // the panel on each scroll event.
            scrollOffset.current = nativeEvent.contentOffset.y;
          }}
          onContentSizeChange={(_width, measured) => setContentHeight(measured)}
          contentContainerStyle={sheet.detailsContent}
        >
          {children}
        </ScrollView>
      </Animated.View>
      <View onLayout={onActionsLayout} style={sheet.actions}>
        <RidePanelActions {...actions} />
      </View>
    </View>
  );
}

/**
 * `details` clips its content, which keeps its full height while the animated box around it is
 * lower.
 */
const sheet = StyleSheet.create({
  panel: {
    paddingHorizontal: SPACE.l,
    borderTopLeftRadius: RADIUS.sheet,
    borderTopRightRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
  },
  dragArea: { paddingBottom: SPACE.s },
  handle: { minHeight: TARGET.least, alignItems: 'center', justifyContent: 'center', gap: 6 },
  grip: { width: 40, height: 4, borderRadius: 2, backgroundColor: COLORS.textSecondary },
  handleText: { ...TYPE.caption, color: COLORS.text },
  // Their room reaches closer to the edges than the buttons do.
  figures: { flexDirection: 'row', gap: SPACE.xs, marginHorizontal: -SPACE.s },
  details: { overflow: 'hidden' },
  detailsContent: { paddingTop: SPACE.s, paddingBottom: SPACE.s, gap: SPACE.s },
  actions: { paddingTop: SPACE.s },
});
