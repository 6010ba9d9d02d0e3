/*
 * Draws the ride panel for landscape, where it stands beside the map. Closed, it shows the status,
 * a large speed and two smaller figures; open, a heading and the details replace them. A warning
 * stays visible in both states, and the figures shrink to make room for it. The owner keeps
 * `expanded` and gets requests to change it from the heading and from the statistics button. The
 * row of ride actions stays at the bottom in either state.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideKilometres, formatRideTime } from '@/lib/recording/rideStats';

import { PanelHeading } from './PanelHeading';
import type { RidePanelProps } from './RidePanel';
import { InviteButton, RidePanelActions } from './RidePanelActions';

/** The panel beside the map, in landscape: one large speed, or the details in its place. */
export function RidePanelBeside({
  expanded,
  onExpand,
  elapsed,
  distance,
  speed,
  children,
  header,
  warning,
  accessory,
  onInvite,
  ...actions
}: Omit<RidePanelProps, 'landscape'>) {
  // The same rule as in `RidePanelActions`, repeated because the closed panel draws the invite
  // button outside that row.
  const disabled = actions.busy || actions.resuming;
  // The unit is drawn apart in smaller type, so "27 км/ч" becomes "27". A dash comes without a
  // unit and passes through unchanged, which is how the smaller style for it is chosen below.
  // Screen readers get the full `speed`.
  const figure = speed.replace(' км/ч', '');
  // The invite button changes place with the state. Closed, it stands next to the statistics
  // button and is withheld from the actions, so it doesn't appear twice; open, that row is gone
  // and the actions receive it. The tighter spacing applies just to a closed panel with a warning,
  // since the open one scrolls in all the height it can get.
  return (
    <View style={[sheet.panel, expanded && sheet.full, !expanded && !!warning && sheet.tight]}>
      {expanded ? (
        <PanelHeading
          title="Статистика заезда"
          closeLabel="Свернуть панель"
          onClose={() => onExpand(false)}
        />
      ) : null}
      <ScrollView
        style={[sheet.body, expanded && sheet.fullBody]}
        contentContainerStyle={[sheet.content, !expanded && !!warning && sheet.tightContent]}
      >
        {expanded ? null : (
          <>
            {header}
            <View style={sheet.hero}>
              <View accessible accessibilityLabel={`Скорость: ${speed}`} style={sheet.speed}>
                <FitText
                  maxFontSizeMultiplier={1}
                  style={[
                    sheet.speedFigure,
                    !!warning && sheet.lowerFigure,
                    figure === '—' && sheet.noFigure,
                  ]}
                >
                  {figure}
                </FitText>
                <Text style={sheet.speedUnit}>км/ч</Text>
              </View>
              {accessory}
            </View>
            <View style={sheet.figures}>
              <Figure label="Время" value={formatRideTime(elapsed)} />
              <Figure label="Расстояние" value={formatRideKilometres(distance)} unit="км" />
            </View>
          </>
        )}
        {warning}
        {expanded ? children : null}
      </ScrollView>
      {expanded ? null : (
        <View style={sheet.row}>
          <Tap
            accessibilityLabel="Развернуть статистику заезда"
            accessibilityState={{ expanded }}
            aria-expanded={expanded}
            onPress={() => onExpand(true)}
            style={sheet.more}
          >
            <FitText style={sheet.moreText}>Статистика</FitText>
          </Tap>
          {onInvite ? <InviteButton disabled={disabled} low onInvite={onInvite} /> : null}
        </View>
      )}
      <RidePanelActions {...actions} onInvite={expanded ? onInvite : undefined} low />
    </View>
  );
}

/**
 * Shows a caption over a value, with an optional unit that may be left out for values such as a
 * time.
 */
function Figure({ label, value, unit }: { label: string; value: string; unit?: string }) {
  // Grouped as one accessible element, so a screen reader says caption, value and unit together
  // instead of stopping at each text.
  return (
    <View accessible accessibilityLabel={`${label}: ${value} ${unit ?? ''}`} style={sheet.figure}>
      <Text style={TYPE.caption}>{label}</Text>
      <View style={sheet.line}>
        <FitText maxFontSizeMultiplier={1} style={sheet.value}>
          {value}
        </FitText>
        {unit ? <Text style={TYPE.strong}>{unit}</Text> : null}
      </View>
    </View>
  );
}

/**
 * Closed, the panel is as tall as its content, and the scrolling body is the part that shrinks at
 * the height limit, which leaves the buttons below in view. Open, `full` and `fullBody` stretch it
 * instead. For the speed, `noFigure` comes last in the style array, so the dash is drawn at 32
 * even when a warning has lowered the figure to 48. It sets no line height, so the row keeps the
 * 68 or 50 it had.
 */
const sheet = StyleSheet.create({
  panel: {
    maxHeight: '100%',
    padding: SPACE.m,
    gap: SPACE.s,
    borderRadius: RADIUS.sheet,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: '#1C1C1EF5',
  },
  full: { flex: 1 },
  tight: { padding: SPACE.s, gap: SPACE.xs },
  body: { flexGrow: 0, flexShrink: 1 },
  fullBody: { flexGrow: 1 },
  content: { gap: SPACE.s },
  tightContent: { gap: SPACE.xs },
  hero: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  speed: { flex: 1, flexDirection: 'row', alignItems: 'baseline', gap: SPACE.s },
  speedFigure: {
    ...TABULAR,
    flexShrink: 1,
    fontSize: 64,
    lineHeight: 68,
    fontWeight: '700',
    color: COLORS.text,
  },
  lowerFigure: { fontSize: 48, lineHeight: 50 },
  // Any larger, the dash reads as a bar; in grey, as the handle of a sheet.
  noFigure: { fontSize: 32 },
  speedUnit: { ...TYPE.title },
  figures: { flexDirection: 'row', gap: SPACE.s },
  figure: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: SPACE.xs },
  value: {
    ...TABULAR,
    flexShrink: 1,
    fontSize: 24,
    lineHeight: 30,
    fontWeight: '700',
    color: COLORS.text,
  },
  row: { flexDirection: 'row', gap: SPACE.s },
  more: {
    flex: 1,
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    paddingHorizontal: SPACE.xs,
    backgroundColor: COLORS.surfaceLight,
  },
  moreText: { ...TYPE.strong, maxWidth: '100%' },
});
