/*
 * Shows one rider's badges in a titled section. The state of the query picks one of four bodies:
 * an error with a retry button, a skeleton, the badge grid, or a sentence that there are none yet.
 */
import { Text } from 'react-native';

import { BadgeGrid } from '@/components/achievements/BadgeGrid';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Section } from '@/components/ui/Section';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { TYPE } from '@/components/ui/tokens';
import { useQuery } from '@/lib/backend/useQuery';
import { getRiderBadges } from '@/lib/social/riderBadges';

export function RiderAchievements({ id }: { id: string }) {
  // The error is looked at before the data, so a failure shows the retry button. An empty list
  // counts as loaded.
  const badges = useQuery(id, () => getRiderBadges(id), { once: true });
  return (
    <Section title="Достижения">
      {badges.error ? (
        <>
          <ErrorText text="Не удалось загрузить достижения." />
          <Button title="Повторить загрузку достижений" kind="secondary" onPress={badges.reload} />
        </>
      ) : !badges.data ? (
        <SkeletonCards count={1} height={180} />
      ) : badges.data.length > 0 ? (
        <BadgeGrid badges={badges.data} />
      ) : (
        <Text style={TYPE.body}>Пока нет полученных достижений.</Text>
      )}
    </Section>
  );
}
