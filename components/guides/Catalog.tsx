/*
 * Shows riders a paged, filterable list of guides behind GuideGate. The filters and a stack of
 * page cursors are the only state: together they form the arguments of the directory request and
 * its key, so changing either asks for another page. Choosing filters empties the stack, the next
 * button pushes the last guide shown, and the previous button pops it. Separate requests for
 * capabilities and the rider's own dashboard only affect a notice and the closing row, so the list
 * does not wait for them.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Notice } from '@/components/ui/Notice';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { capabilities, dashboard, directory } from '@/lib/guides/api';
import type { PublicGuide } from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';

import { CatalogControls } from './CatalogControls';
import { EMPTY_GUIDE_FILTERS, type GuideFilters } from './guideFilters';
import { CardButton } from './kit/CardButton';
import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { Photo } from './kit/Photo';

/**
 * An answer may hold more rows than this. The surplus is cut off before rendering and only tells
 * that a next page exists: 31 rows show 30 cards and the button, exactly 30 show no button.
 */
const PAGE_SIZE = 30;
/** Of a guide with a photo, on a phone. */
const CARD_HEIGHT = 425;

/** Where riders find a guide. */
export function Catalog() {
  return <GuideGate title="Найти гида">{() => <Guides />}</GuideGate>;
}

function Guides() {
  const router = useRouter();
  const [filters, setFilters] = useState(EMPTY_GUIDE_FILTERS);
  /** The last guide of each page before this one. */
  const [cursors, setCursors] = useState<string[]>([]);
  // Null on the first page, when the stack is empty. With cursors a and b the rider is on the
  // third page, and b marks where it starts.
  const before = cursors.at(-1) ?? null;
  const { area, level, rental, groups } = filters;
  // Everything that varies in the request has to be in this string. The list passed to useRemote
  // beside it is empty, so a new filter left out here would share its key, and the saved catalog
  // under it, with other results.
  const key = JSON.stringify([area, level, rental, before, groups]);
  const { data, error, loading, refresh, stale } = useRemote(
    () => directory('', area, level, rental, before, groups),
    [],
    `catalog:${key}`,
    false,
  );
  const rights = useRemote(capabilities, ['capabilities'], undefined, false);

  // Cursors belong to the filters they were collected under. Without the reset, new results would
  // start after a guide from the old ones.
  const apply = (next: GuideFilters) => {
    setFilters(next);
    setCursors([]);
  };
  // The thirtieth guide, so undefined on a shorter page. Its id becomes the next cursor because it
  // is the last one the rider has seen, not the last one received.
  const last = data?.[PAGE_SIZE - 1];
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!data}>
      <Text accessibilityRole="header" style={TYPE.screen}>
        Куда хотите поехать?
      </Text>
      <Text style={TYPE.caption}>Выберите место, чтобы найти маршруты и ближайшие группы.</Text>
      <CatalogControls filters={filters} onChange={apply} />
      {stale ? (
        <Notice
          icon="offline"
          tone="warning"
          text={`Сохранённый каталог от ${stale}. Для актуальных условий подключитесь к сети.`}
        />
      ) : null}
      {rights.data?.enabled === false ? (
        <Notice text="Новые заявки временно закрыты. Ваши договорённости доступны в кабинете." />
      ) : null}
      <Feedback error={error} retry={() => void refresh()} />
      {loading && !data ? <SkeletonCards height={CARD_HEIGHT} /> : null}
      {data?.slice(0, PAGE_SIZE).map((guide) => (
        <GuideCard key={guide.id} guide={guide} />
      ))}
      {data?.length === 0 ? (
        <EmptyState
          icon="compass"
          title="Подходящих гидов пока нет"
          text="Попробуйте другой регион или уберите ограничения."
          action={{ title: 'Сбросить фильтры', onPress: () => apply(EMPTY_GUIDE_FILTERS) }}
        />
      ) : null}
      {cursors.length > 0 ? (
        <Button
          title="Предыдущая страница"
          kind="secondary"
          onPress={() => setCursors(cursors.slice(0, -1))}
        />
      ) : null}
      {data && last && data.length > PAGE_SIZE ? (
        <Button
          title="Следующие гиды"
          kind="secondary"
          onPress={() => setCursors([...cursors, last.id])}
        />
      ) : null}
      <Action
        title="Мои поездки и заявки"
        onPress={() => router.push({ pathname: '/guides/manage', params: { section: 'rider' } })}
      />
      <CabinetEntry />
    </GuidePage>
  );
}

/**
 * A guide without published data has nothing to show and takes no place in the list. The first
 * photo serves as cover, and a guide without photos gets a card with no picture.
 */
function GuideCard({ guide: { id, data } }: { guide: Pick<PublicGuide, 'id' | 'data'> }) {
  const router = useRouter();
  if (!data) return null;
  const [cover] = data.photos;
  return (
    <CardButton
      title={data.title}
      picture={cover ? <Photo cover path={cover} /> : undefined}
      onPress={() => router.push(`/guides/${id}`)}
    >
      <Text style={TYPE.caption}>{data.areas.map(({ label }) => label).join(' · ')}</Text>
      <Text numberOfLines={3} style={TYPE.body}>
        {data.description}
      </Text>
      <Text style={sheet.link}>Маршруты, цены и ближайшие туры{'\u00a0'}→</Text>
    </CardButton>
  );
}

/** For guides themselves, and for those who want to become one. */
function CabinetEntry() {
  const router = useRouter();
  const { data } = useRemote(dashboard, ['dashboard']);
  // Until the dashboard has answered, or if it fails, it is unknown whether the rider is a guide,
  // so the label stays neutral.
  const label = !data ? 'Для гидов' : data.profile ? 'Кабинет гида' : 'Стать гидом';
  return (
    <ListPanel>
      <ListRow
        icon="compass"
        title={label}
        onPress={() => {
          // Only a loaded answer without a profile leads straight to the form. An unknown state
          // goes to the cabinet, which loads the dashboard itself.
          if (data && !data.profile) router.push('/guides/manage/profile');
          else router.push({ pathname: '/guides/manage', params: { section: 'guide' } });
        }}
      />
    </ListPanel>
  );
}

const sheet = StyleSheet.create({ link: { ...TYPE.strong, color: COLORS.accent } });
