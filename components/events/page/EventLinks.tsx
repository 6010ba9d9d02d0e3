/*
 * Shows buttons for an event's official site and its GPX track, each only when the event has that
 * address. Both go through one opener, which checks the address first.
 */
import { StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SPACE } from '@/components/ui/tokens';
import type { SocialEvent } from '@/lib/events/event';
import { isHttpsUrl } from '@/lib/events/eventInput';
import { openUrl } from '@/lib/platform/links';

interface EventLinksProps {
  event: SocialEvent;
  /**
   * Called when opening an accepted address fails, with a text ready to show.
   */
  onFailure: (text: string) => void;
}

/** What the organiser has put elsewhere. */
export function EventLinks({ event, onFailure }: EventLinksProps) {
  const { kind, official_url: site, gpx_url: track } = event;
  // Without either address nothing is rendered, not even an empty container that would add a gap
  // to the page.
  if (!site && !track) return null;
  const open = (url: string) => {
    // Others wrote the address: only plain web pages open.
    if (isHttpsUrl(url)) openUrl(url).catch(() => onFailure('Не удалось открыть ссылку.'));
  };
  return (
    <View style={sheet.links}>
      {site ? (
        <Button
          title={kind === 'race' ? 'Регистрация у организатора ↗' : 'Сайт организатора ↗'}
          kind="secondary"
          onPress={() => open(site)}
        />
      ) : null}
      {track ? (
        <Button title="Скачать маршрут (GPX) ↗" kind="secondary" onPress={() => open(track)} />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({ links: { gap: SPACE.s } });
