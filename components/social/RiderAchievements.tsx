import { useEffect, useState } from 'react';
import { Text } from 'react-native';

import { BadgeGrid } from '@/components/achievements/BadgeGrid';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Section } from '@/components/ui/Section';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { TYPE } from '@/components/ui/tokens';
import type { Badge } from '@/lib/achievements/achievementSnapshot';
import { getRiderBadges } from '@/lib/social/riderBadges';

/** Render it anew for another rider or account. */
export function RiderAchievements({ riderId }: { riderId: string }) {
  const [attempt, setAttempt] = useState(0);
  const [badges, setBadges] = useState<Badge[] | 'loading' | 'failed'>('loading');
  useEffect(() => {
    let current = true;
    const show = (result: Badge[] | 'failed') => {
      if (current) setBadges(result);
    };
    getRiderBadges(riderId).then(show, () => show('failed'));
    return () => {
      current = false;
    };
  }, [riderId, attempt]);

  const retry = () => {
    setBadges('loading');
    setAttempt(attempt + 1);
  };
  return (
    <Section title="Достижения">
      {badges === 'loading' ? (
        <SkeletonCards count={1} height={180} />
      ) : badges === 'failed' ? (
        <>
          <ErrorText text="Не удалось загрузить достижения." />
          <Button title="Повторить загрузку достижений" kind="secondary" onPress={retry} />
        </>
      ) : badges.length > 0 ? (
        <BadgeGrid badges={badges} />
      ) : (
        <Text style={TYPE.body}>Пока нет полученных достижений.</Text>
      )}
    </Section>
  );
}
