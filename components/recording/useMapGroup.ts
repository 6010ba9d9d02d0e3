import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useState, type Dispatch, type SetStateAction } from 'react';

import type { Coordinate } from '@/lib/geo/coordinate';
import { every } from '@/lib/platform/clock';
import { hasMemberPosition, mapMemberGroups } from '@/lib/recording/groupPresentation';
import { useRecordingGroup, type RecordingGroup } from '@/lib/recording/groups';
import { useRecordingMapFocus, type MapFocusRequest } from '@/lib/recording/mapFocus';
import { serverTime } from '@/lib/time/serverTime';

import type { SosCall } from './RecordingMapMarkers';

const CLOCK_MS = 5000;
const CALL_OVER = 'SOS завершён или координаты недоступны.';

function openCalls({ incidents, members }: RecordingGroup): SosCall[] {
  return incidents.flatMap(({ id, authorId, closedAt, lat, lng }) => {
    if (closedAt || typeof lat !== 'number' || typeof lng !== 'number') return [];
    const name = members.find((member) => member.id === authorId)?.name ?? 'Участник';
    return { id, coordinate: [lng, lat] satisfies Coordinate, text: `SOS · ${name}` };
  });
}

interface MapGroupOptions {
  accountId: string | null;
  shown: boolean;
  focusOn: (place: Coordinate) => void;
  /** Shows these places at once, with what else matters to the rider. */
  showPlaces: (places: readonly Coordinate[]) => void;
  say: Dispatch<SetStateAction<string>>;
}

/** The group of the ride on its map: who is where, and whom the rider has picked out. */
export function useMapGroup({ accountId, shown, focusOn, showPlaces, say }: MapGroupOptions) {
  const isFocused = useIsFocused();
  const current = useRecordingGroup((state) => state.group);
  const group = shown ? current : null;
  const groupId = group?.id ?? null;
  const [now, setNow] = useState(serverTime);
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);

  useEffect(() => {
    if (!isFocused || !groupId) return undefined;
    const renew = () => setNow(serverTime());
    renew();
    return every(CLOCK_MS, renew);
  }, [isFocused, groupId]);

  const markers = group ? mapMemberGroups(group.members, accountId, now) : [];
  const calls = group ? openCalls(group) : [];
  const [toldCall, setToldCall] = useState<SosCall>();
  // Whoever is on the way there has to know.
  if (group && toldCall && !calls.some(({ id }) => id === toldCall.id)) {
    setToldCall(undefined);
    say((message) => (message === toldCall.text ? CALL_OVER : message));
  }
  const showAll = () => showPlaces([...markers, ...calls].map(({ coordinate }) => coordinate));

  const showMember = (id: string) => {
    const member = group?.members.find((one) => one.id === id);
    if (!member || !hasMemberPosition(member, serverTime())) return false;
    focusOn([member.lng, member.lat]);
    setSelectedIds([id]);
    return true;
  };
  const showCall = (call: SosCall) => {
    focusOn(call.coordinate);
    setSelectedIds([]);
    setToldCall(call);
    say(call.text);
  };

  const answer = useEffectEvent(({ kind, id }: MapFocusRequest) => {
    if (kind === 'all') {
      showAll();
    } else if (kind === 'sos') {
      const call = calls.find((one) => one.id === id);
      if (call) showCall(call);
      else say(CALL_OVER);
    } else if (!showMember(id)) say('Позиция участника скрыта или устарела.');
  });
  useEffect(() => {
    // The map of the ride tab lies under that of the running ride, and must not answer for it.
    if (!isFocused || !groupId) return undefined;
    const take = ({ request }: { request: MapFocusRequest | null }) => {
      if (request?.groupId !== groupId) return;
      useRecordingMapFocus.setState({ request: null });
      answer(request);
    };
    take(useRecordingMapFocus.getState());
    return useRecordingMapFocus.subscribe(take);
  }, [isFocused, groupId]);

  return {
    groupId,
    now,
    markers,
    calls,
    selected: (group?.members ?? []).filter(({ id }) => selectedIds.includes(id)),
    select: setSelectedIds,
    showAll,
    showMember,
    showCall,
  };
}

export type MapGroup = ReturnType<typeof useMapGroup>;
