/*
 * Shows one account's own listings by joining the published pages with the drafts kept on the
 * device, and lets the owner change a listing's status. The two sources load and fail separately,
 * so drafts can still be offered when the published pages can't be reached. `useStatusChange`
 * holds the open card, the error and the busy flag for the whole list, and the cards only report
 * presses to it. A successful change goes back to `pages.update` as a partial listing, and a
 * publish that finishes elsewhere arrives through a subscription that also reads the drafts again.
 */
import { useRouter } from 'expo-router';
import { useIsFocused } from 'expo-router/react-navigation';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Notice } from '@/components/ui/Notice';
import { EmptyState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { failureText, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { sameAccount } from '@/lib/classifieds/classifiedsAccess';
import { setListingStatus } from '@/lib/classifieds/classifiedsApi';
import { listDrafts } from '@/lib/classifieds/drafts';
import type { Listing, PublishedStatus } from '@/lib/classifieds/listing';
import { listingTitle } from '@/lib/classifieds/listingTexts';
import { ownListings, STATUS_LABELS } from '@/lib/classifieds/ownListings';
import { subscribePublishes } from '@/lib/classifieds/publishing';
import { useListingQuery } from '@/lib/classifieds/useListingQuery';
import { usePagedListings } from '@/lib/classifieds/usePagedListings';
import { COLORS } from '@/lib/config/palette';

import { chooseListingKind } from './chooseListingKind';
import { ListingCard } from './ListingCard';
import { ListingList } from './ListingList';
import { ListingSkeletons } from './ListingSkeletons';

/**
 * One shared array, so `ownListings` gets the same reference on each render until the drafts are
 * read.
 */
const NO_DRAFTS: Listing[] = [];
const STATUS_FAILED = 'Не удалось изменить статус. Попробуйте ещё раз.';

/** The server alone knows the status and the links of the photos. */
function textsOf({ id, title, description, category, city, price, priceUnit, details }: Listing) {
  // Status and photos are absent from the result instead of being undefined, so spreading it over
  // a known listing leaves them as they were.
  return { id, title, description, category, city, price, priceUnit, details };
}

/** What the rider has published, and the drafts on this device. */
export function MyListings({ owner }: { owner: string }) {
  const pages = usePagedListings(owner, { mine: true });
  // Keeps one function per owner. An inline function would be new on each render and look like a
  // new query to a hook that compares it.
  const readDrafts = useCallback(() => listDrafts(owner), [owner]);
  const drafts = useListingQuery(owner, readDrafts);
  const status = useStatusChange(owner, pages.update);
  // As an effect event it sees the current `pages` and `drafts`, although the effect below
  // subscribes once with no dependencies. A publish reported without a listing passes undefined to
  // `pages.update`; the drafts are read again either way, because publishing may have used one up.
  const renew = useEffectEvent((published?: Listing) => {
    pages.update(published && textsOf(published));
    drafts.retry();
  });
  // One of them may still be on its way when its editor was left.
  useEffect(() => subscribePublishes((published) => renew(published)), []);
  // Counts as offline only when nothing was loaded. If 20 listings are present and a later page
  // fails, this stays false and the cards keep their published state and commands.
  const isOffline = pages.failed && pages.items.length === 0;
  // Used only for the empty list: skeletons stay until both sources have settled, so the rider
  // isn't told there are no listings while one is still on its way.
  const isLoading = pages.loading || drafts.loading;
  return (
    <ListingList
      pages={pages}
      items={ownListings(drafts.data ?? NO_DRAFTS, pages)}
      renderCard={(item) => (
        <OwnCard
          listing={item}
          isOffline={isOffline}
          isOpen={status.openId === item.id}
          isBusy={status.busy}
          onToggle={() => status.open(status.openId === item.id ? null : item.id)}
          onChange={(next) => void status.change(item, next)}
        />
      )}
      header={
        isOffline || drafts.failed || status.error ? (
          <>
            {isOffline ? (
              <Notice
                icon="offline"
                tone="warning"
                text={`Не удалось загрузить публикации.${drafts.data ? ' Доступны черновики на этом устройстве.' : ''}`}
                action={{ title: 'Повторить', onPress: pages.retry }}
              />
            ) : null}
            {drafts.failed ? (
              <Notice
                icon="alert"
                tone="warning"
                text="Не удалось открыть черновики на устройстве."
                action={{ title: 'Повторить', onPress: drafts.retry }}
              />
            ) : null}
            <ErrorText text={status.error} />
          </>
        ) : null
      }
      empty={
        isLoading ? (
          <ListingSkeletons />
        ) : isOffline || drafts.failed ? (
          <Text style={sheet.nothing}>
            {isOffline && !drafts.failed ? 'На устройстве нет черновиков' : ''}
          </Text>
        ) : (
          <EmptyState
            icon="tag"
            title="У вас пока нет объявлений"
            action={{ title: 'Создать объявление', onPress: () => chooseListingKind(owner) }}
          />
        )
      }
    />
  );
}

/** One change at a time, and one card whose commands are open. */
function useStatusChange(owner: string, onChanged: (listing: Partial<Listing>) => void) {
  // A single id instead of a flag per card, so opening one card closes the other; null means that
  // all are closed.
  const [openId, open] = useState<string | null>(null);
  const [error, setError] = useState('');
  const { busy, run } = useOneAtATime();
  // A ref, because `change` reads it after an await, when a value captured at the press would be
  // out of date.
  const isSeen = useRef(false);
  const isFocused = useIsFocused();
  // The cleanup runs on unmount as well as on a change of focus, so a request that ends after the
  // screen is gone finds false here.
  useEffect(() => {
    isSeen.current = isFocused;
    return () => {
      isSeen.current = false;
    };
  }, [isFocused]);

  const change = (listing: Listing, status: PublishedStatus) =>
    run(async () => {
      // Read before the request and compared again after it, so an answer that arrives under
      // another account is dropped.
      const epoch = getSocialAuthEpoch();
      // Nothing is sent for a listing that belongs to someone else, or when the signed-in account
      // is no longer `owner`.
      if (listing.ownerId !== owner || !sameAccount(owner, epoch)) return;
      setError('');
      // Both handlers return a text, so a rejection doesn't escape from `run`, and one value
      // serves the message and the test for success.
      const failure = await setListingStatus(listing.id, status).then(
        () => '',
        (reason: unknown) => failureText(reason, [WHILE_SUSPENDED], STATUS_FAILED),
      );
      // Leaving the screen or switching accounts during the request ends here, before any state is
      // touched.
      if (!sameAccount(owner, epoch) || !isSeen.current) return;
      setError(failure);
      // After a failure the card stays open, so the same command can be pressed again beside the
      // message.
      if (failure) return;
      open(null);
      // Only the id and the new status are known here, hence the partial listing.
      onChanged({ id: listing.id, status });
    });
  return { openId, open, busy, error, change };
}

/**
 * The card keeps no state of its own; whether it is open and whether it is busy both come from the
 * list's one `useStatusChange`.
 */
interface OwnCardProps {
  listing: Listing;
  /** What is published is out of reach: only drafts show. */
  isOffline: boolean;
  isOpen: boolean;
  /**
   * True for all cards while any one status is changing, so commands on the others are disabled
   * too.
   */
  isBusy: boolean;
  onToggle: () => void;
  onChange: (status: PublishedStatus) => void;
}

function OwnCard({ listing, isOffline, isOpen, isBusy, onToggle, onChange }: OwnCardProps) {
  const router = useRouter();
  const { id, kind, status, hasDraft } = listing;
  // Offline, even a listing with a published status is handled as a draft: its card leads to the
  // draft and the status commands disappear.
  const isDraft = status === 'draft' || isOffline;
  // Decides the commands. An active listing can be paused and, if it is goods, marked as sold; a
  // paused or sold one offers only the way back, which sends 'active'.
  const isShown = !isDraft && status === 'active';
  const label = isOffline ? 'Локальный черновик' : STATUS_LABELS[status];
  return (
    <ListingCard item={listing} editDraft={isDraft}>
      <View style={sheet.row}>
        <Text style={[sheet.status, isShown && sheet.shown]}>
          {label}
          {!isDraft && hasDraft ? ' · Есть черновик изменений' : ''}
        </Text>
        <Tap
          accessibilityLabel={`Действия: ${listingTitle(listing)}`}
          accessibilityState={{ expanded: isOpen }}
          aria-expanded={isOpen}
          onPress={onToggle}
          style={sheet.more}
        >
          <Icon name="more" />
        </Tap>
      </View>
      {isOpen ? (
        <View style={sheet.commands}>
          <Action
            title={isDraft ? 'Продолжить черновик' : 'Редактировать'}
            disabled={isBusy}
            onPress={() => router.push({ pathname: '/classifieds/edit', params: { id } })}
          />
          {isDraft ? null : (
            <Action
              title={isShown ? 'Снять с показа' : 'Вернуть в объявления'}
              disabled={isBusy}
              onPress={() => onChange(isShown ? 'paused' : 'active')}
            />
          )}
          {isShown && kind === 'goods' ? (
            <Action title="Отметить проданным" disabled={isBusy} onPress={() => onChange('sold')} />
          ) : null}
        </View>
      ) : null}
    </ListingCard>
  );
}

/**
 * `more` is a full touch target around a small icon; its negative right margin moves the icon out
 * towards the card's edge.
 */
const sheet = StyleSheet.create({
  nothing: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', minHeight: TARGET.least },
  status: { ...TYPE.caption, flex: 1 },
  shown: { color: COLORS.success },
  more: {
    width: TARGET.least,
    height: TARGET.least,
    marginRight: -SPACE.m,
    alignItems: 'center',
    justifyContent: 'center',
  },
  commands: { paddingBottom: SPACE.s },
});
