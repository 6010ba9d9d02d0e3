/*
 * Draws the points of a workout as an SVG sketch in a card. routeDrawing does the arithmetic and
 * returns the lines, the start and the end in the units of DRAWING, and the viewBox fits these
 * into the width of the card without stretching them. When there is no drawing, a sentence takes
 * its place.
 */
import { Text, View } from 'react-native';
import Svg, { Circle, Polyline } from 'react-native-svg';

import { COLORS } from '@/lib/config/palette';
import { DRAWING, routeDrawing } from '@/lib/health/routeDrawing';
import type { HealthRoutePoint } from '@/lib/health/workouts';

import { healthStyles } from './healthStyles';

/** Where a workout went, drawn without a map. */
export function HealthRoute({ points }: { points: readonly HealthRoutePoint[] }) {
  const drawing = routeDrawing(points);
  if (!drawing) {
    return (
      <View style={healthStyles.card}>
        <Text style={healthStyles.muted}>Недостаточно точек для схемы маршрута.</Text>
      </View>
    );
  }
  // Each line is also its own key, so no two may be equal. The dots come after the lines to lie on
  // top of them, and the end comes last: on a round trip it covers the start.
  const { lines, start, end } = drawing;
  return (
    <View style={healthStyles.card}>
      <Text style={healthStyles.title}>Схема маршрута</Text>
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel="Схема маршрута: начало отмечено светлой точкой, финиш — цветной"
      >
        <Svg
          width="100%"
          height={DRAWING.height}
          viewBox={`0 0 ${DRAWING.width} ${DRAWING.height}`}
        >
          {lines.map((line) => (
            <Polyline
              key={line}
              points={line}
              fill="none"
              stroke={COLORS.accent}
              strokeWidth={3}
              strokeLinejoin="round"
              strokeLinecap="round"
            />
          ))}
          <Circle cx={start.x} cy={start.y} r={5} fill={COLORS.text} />
          <Circle
            cx={end.x}
            cy={end.y}
            r={5}
            fill={COLORS.accent}
            stroke={COLORS.text}
            strokeWidth={1}
          />
        </Svg>
      </View>
      <Text style={healthStyles.muted}>
        Схема доступна без интернета. Координаты не отправляются картографическому сервису.
      </Text>
    </View>
  );
}
