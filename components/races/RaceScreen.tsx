import { useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { PanelForAccount } from '@/components/events/page/AttendancePanel';
import { replaceWithTab } from '@/components/header/tabVisit';
import { RecordEventButton } from '@/components/recording/RecordEventButton';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { refreshCatalogs } from '@/lib/catalogs/refreshCatalogs';
import { COLORS } from '@/lib/config/palette';
import { useAttendance } from '@/lib/events/useAttendance';
import { openUrl } from '@/lib/platform/links';
import type { Race } from '@/lib/races/race';
import { getRace } from '@/lib/races/raceCatalog';
import { raceDateLabel } from '@/lib/races/raceLabels';
import { safeRaceExternalUrl } from '@/lib/races/raceLinks';
import { localDate } from '@/lib/time/calendar';
import { useNow } from '@/lib/time/useNow';

import { RaceDetails } from './RaceDetails';
import { useRaceLocation } from './useRaceLocation';

/** One announced race, as the catalog on the device has it. */
export function RaceScreen() {
  const { id, refresh } = useLocalSearchParams<{ id: string; refresh?: string }>();
  const raceId = typeof id === 'string' ? id : '';
  const race = useCatalogs(() => getRace(raceId));
  const seenRefresh = useRef('');

  useFocusEffect(
    useCallback(() => {
      // Whoever knows that the race has changed opens it with a new mark.
      const isNew = !!refresh && refresh !== seenRefresh.current;
      seenRefresh.current = refresh ?? '';
      void refreshCatalogs(isNew || !getRace(raceId), ['races']);
    }, [raceId, refresh]),
  );

  // The next race opens in the same screen, but at its own top.
  if (race) return <RacePage key={race.id} race={race} />;
  return (
    <View style={sheet.missing}>
      <EmptyState
        icon="flag"
        title="Анонс не найден"
        text="В этой версии каталога нет такой гонки."
        action={{ title: 'К событиям', onPress: () => replaceWithTab('/(tabs)/events') }}
      />
    </View>
  );
}

function RacePage({ race: announced }: { race: Race }) {
  const [refreshing, setRefreshing] = useState(false);
  const [refreshKey, setRefreshKey] = useState(0);
  const [linkError, setLinkError] = useState('');
  const race = useRaceLocation(announced, refreshKey);
  const attendance = useAttendance([{ kind: 'race', id: race.id }]);
  const cancelled = race.status === 'cancelled';
  const today = localDate(useNow('day'));

  const reload = async () => {
    if (refreshing) return;
    setRefreshing(true);
    setRefreshKey(refreshKey + 1);
    await Promise.all([refreshCatalogs(true, ['races']), attendance.load()]);
    setRefreshing(false);
  };
  const open = async (url: string) => {
    setLinkError('');
    try {
      if (!safeRaceExternalUrl(url)) throw new Error('Unsafe link');
      await openUrl(url);
    } catch {
      setLinkError(linkFailure(url));
    }
  };
  return (
    <View style={sheet.screen}>
      <View style={sheet.notices}>
        <CatalogUpdateNotice kind="races" inline />
        {linkError ? (
          <Text accessibilityRole="alert" style={sheet.linkError}>
            {linkError}
          </Text>
        ) : null}
      </View>
      <RaceDetails
        race={race}
        onOpenUrl={(url) => void open(url)}
        refreshing={refreshing}
        onRefresh={() => void reload()}
        refreshKey={refreshKey}
        attendance={
          <View style={sheet.attendance}>
            {cancelled ? null : <RecordRace race={race} />}
            <PanelForAccount
              key={getSocialAuthEpoch()}
              kind="race"
              id={race.id}
              data={attendance}
              cancelled={cancelled}
              past={race.end_date < today}
            />
          </View>
        }
      />
    </View>
  );
}

function RecordRace({ race }: { race: Race }) {
  const today = localDate(useNow('day'));
  const isOn = race.start_date <= today && today <= race.end_date;
  return (
    <RecordEventButton
      context={{ kind: 'race', id: race.id, title: race.title, date: race.start_date }}
      notice={
        isOn
          ? undefined
          : `Даты гонки: ${raceDateLabel(race, true)}. Сегодня вне этих дат — проверьте, что открыли нужную гонку.`
      }
    />
  );
}

function linkFailure(url: string): string {
  if (url.startsWith('tel:')) {
    return 'Не удалось открыть звонок. Номер указан в контактах организатора.';
  }
  if (url.startsWith('mailto:')) {
    return 'Не удалось открыть почтовое приложение. Адрес указан в контактах организатора.';
  }
  return 'Не удалось открыть ссылку. Проверьте подключение и попробуйте ещё раз.';
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  missing: { flex: 1, justifyContent: 'center', backgroundColor: COLORS.background },
  notices: {
    ...PAGE,
    paddingTop: SPACE.s,
    gap: SPACE.s,
  },
  attendance: { gap: SPACE.l },
  linkError: { ...TYPE.body, paddingVertical: SPACE.s, color: '#FFABA4' },
});
