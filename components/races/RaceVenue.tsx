/*
 * Shows where a race is held: a card that opens the map address, a remark while the exact ground
 * is unknown, and the map itself. The race is only read here; both the card and the map hand their
 * address to onOpenUrl.
 */
import { Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import type { Race } from '@/lib/races/race';
import { raceLocationLabel } from '@/lib/races/raceLabels';
import { raceMapUrl } from '@/lib/races/raceLocations';

import { RaceLinkCard } from './RaceLink';
import { RaceSection } from './RaceSection';
import { RaceVenueMap } from './RaceVenueMap';

interface RaceVenueProps {
  race: Race;
  /**
   * Part of the map's key: a new number mounts the map afresh, so a failed or half-loaded one
   * starts over.
   */
  refreshKey: number;
  onOpenUrl: (url: string) => void;
}

export function RaceVenue({ race, refreshKey, onOpenUrl }: RaceVenueProps) {
  const { place, coordinates } = race;
  // Stands in as the card's title when place is empty. It becomes the detail line only beside a
  // place with a different text, so the same words are not shown twice.
  const location = raceLocationLabel(race);
  return (
    <RaceSection title="Место проведения">
      <RaceLinkCard
        icon="place"
        title={place || location}
        detail={place && place !== location ? location : null}
        label="Место проведения на карте"
        onPress={() => onOpenUrl(raceMapUrl(race))}
      />
      {place || coordinates?.precision === 'published_pin' ? null : (
        <Text style={TYPE.caption}>Точная площадка пока не опубликована.</Text>
      )}
      <RaceVenueMap key={`${race.id} ${refreshKey}`} race={race} onOpenUrl={onOpenUrl} />
    </RaceSection>
  );
}
