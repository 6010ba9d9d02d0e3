import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import Svg, { Polyline } from 'react-native-svg';

import { Card } from '@/components/ui/Card';
import { TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import type { HeartSample } from '@/lib/heartRate/heartBatch';
import { HEART_CHART, heartFigures } from '@/lib/heartRate/heartChart';
import { getHeartSamples, subscribeHeartSamples } from '@/lib/heartRate/heartSamples';
import { subscribeAppActivity } from '@/lib/platform/appState';

interface HeartRateSummaryProps {
  ownerId: string;
  sessionId: string;
}

/** The heart rate of a ride; nothing on rides without a watch, and nothing for other accounts. */
export function HeartRateSummary({ ownerId, sessionId }: HeartRateSummaryProps) {
  const identity = useSocialAuthIdentity();
  if (identity !== ownerId) return null;
  return <OwnHeartRate key={`${ownerId}:${sessionId}`} ownerId={ownerId} sessionId={sessionId} />;
}

function OwnHeartRate({ ownerId, sessionId }: HeartRateSummaryProps) {
  const [samples, setSamples] = useState<HeartSample[]>([]);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    /** Answers of earlier reads are out of date. */
    let newest = 0;
    const load = () => {
      const read = ++newest;
      getHeartSamples(ownerId, sessionId).then(
        (stored) => {
          if (read !== newest) return;
          setSamples(stored);
          setFailed(false);
        },
        () => {
          if (read === newest) setFailed(true);
        },
      );
    };
    load();
    const stops = [
      subscribeHeartSamples(load),
      subscribeAppActivity((activity) => {
        if (activity === 'active') load();
      }),
    ];
    return () => {
      newest = -1;
      for (const stop of stops) stop();
    };
  }, [ownerId, sessionId]);

  if (failed) return <Text style={sheet.failure}>Не удалось прочитать пульс с телефона</Text>;
  const figures = heartFigures(samples);
  if (!figures) return null;
  return (
    <Card>
      <Text accessibilityRole="header" style={TYPE.title}>
        Пульс · Apple Watch
      </Text>
      <Text style={TYPE.body}>
        {`Средний ${figures.averageBpm} · максимальный ${figures.maxBpm} уд/мин`}
      </Text>
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel="График пульса по времени заезда"
      >
        <Svg
          width="100%"
          height={HEART_CHART.height}
          viewBox={`0 0 ${HEART_CHART.width} ${HEART_CHART.height}`}
          preserveAspectRatio="none"
        >
          {figures.lines.map((points) => (
            <Polyline
              key={points}
              points={points}
              fill="none"
              stroke={COLORS.danger}
              strokeWidth={2}
            />
          ))}
        </Svg>
      </View>
      <Text style={TYPE.caption}>
        Данные хранятся на этом iPhone. Разрывы означают отсутствие измерений.
      </Text>
    </Card>
  );
}

const sheet = StyleSheet.create({ failure: { ...TYPE.body, color: COLORS.warning } });
