import { router } from 'expo-router';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { Notice } from '@/components/ui/Notice';
import { Tap } from '@/components/ui/Tap';

import type { DiscoveryFeed } from './useDiscoveryFeed';

/** What is missing from the feed, and how to get it. */
export function FeedNotices({ feed }: { feed: DiscoveryFeed }) {
  const { error, identity, filters } = feed;
  return (
    <>
      <CatalogUpdateNotice kind="races" inline />
      {error ? (
        <Tap onPress={() => void feed.refresh()}>
          <Notice icon="offline" tone="warning" text={`${error} Повторить`} />
        </Tap>
      ) : null}
      {filters.friends && !identity ? (
        <Tap onPress={() => router.push('/(auth)/login')}>
          <Notice
            icon="riders"
            text={
              identity === undefined
                ? 'Проверяем аккаунт…'
                : 'Войдите, чтобы видеть события друзей.'
            }
          />
        </Tap>
      ) : null}
    </>
  );
}
