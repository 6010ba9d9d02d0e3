import { useEffect, useRef, useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { useQuery } from '@/lib/backend/useQuery';
import { readableOf } from '@/lib/diagnostics/readableOf';
import { showAlert } from '@/lib/platform/alerts';
import { every } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { attachRideGroup, leaveRideGroup } from '@/lib/recording/bindRide';
import { groupCommand, refreshGroup } from '@/lib/recording/groupCommand';
import { parseGroup, useRecordingGroup, type RecordingGroup } from '@/lib/recording/groups';
import { useRideBinding } from '@/lib/recording/rideBinding';
import { rideError } from '@/lib/recording/rideError';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { serverTime } from '@/lib/time/serverTime';

import { openActiveRide } from './openActiveRide';
import { startCompanyRide } from './startCompanyRide';
import { whileRide } from './whileRide';

const POLL_MS = 5000;

const START_FAILURES = {
  refused: 'Для начала заезда разрешите доступ к геопозиции.',
  unchosen: 'Сначала выберите мотоцикл на карте и начните заезд. Затем откройте участников.',
} as const;

async function findEventGroup(eventId: string): Promise<RecordingGroup | null> {
  const answer = await groupCommand('list');
  const groups = Array.isArray(answer) ? readableOf(parseGroup)(answer) : [];
  return groups.find((group) => group.eventId === eventId) ?? null;
}

interface ParticipantsOptions {
  owner: string;
  eventId: string | null;
  onClose: () => void;
}

/** The group behind an open participants sheet, and what the rider does about it. */
export function useParticipants({ owner, eventId, onClose }: ParticipantsOptions) {
  const current = useRecordingGroup((state) => state.group);
  const groupError = useRecordingGroup((state) => state.error);
  const binding = useRideBinding((state) => state.binding);
  const isRecording = useSessionStore((ride) => ride.isRecording && ride.ownerId === owner);
  const [failure, setFailure] = useState('');
  const [now, setNow] = useState(serverTime);
  useEffect(() => every(POLL_MS, () => setNow(serverTime())), []);
  const { busy, run } = useOneAtATime();
  /** One sheet asks for one new group, however often it has to ask. */
  const [commandId] = useState(randomUuid);
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => void (isMounted.current = false);
  }, []);
  const [isOurs] = useState(() => whileAccount(owner));
  const isCurrent = () => isMounted.current && isOurs();

  const isShownCurrent = !eventId || current?.eventId === eventId;
  const lookup = useQuery(isShownCurrent ? null : eventId, () => findEventGroup(eventId!));
  const group = isShownCurrent ? current : (lookup.data ?? null);
  const groupId = group?.id ?? null;
  const isBound =
    groupId !== null &&
    binding?.ownerId === owner &&
    binding.groupId === groupId &&
    current?.id === groupId;
  const refresh = useQuery(isBound ? groupId : null, () => refreshGroup(groupId!), {
    everyMs: POLL_MS,
  });
  const source = isBound ? refresh : lookup;
  const ownError = failure || (source.error ? rideError(source.error) : '');

  const act = (action: () => Promise<void>) =>
    run(async () => {
      if (!isCurrent()) return;
      setFailure('');
      await action().catch((error: unknown) => {
        if (isCurrent()) setFailure(rideError(error));
      });
    });

  const enter = async () => {
    const start = await startCompanyRide(owner);
    if (!isCurrent() || start === 'overtaken') return;
    if (start !== 'recording') {
      setFailure(START_FAILURES[start]);
      return;
    }
    const isSameRide = whileRide(owner, useSessionStore.getState().sessionId);
    const joined =
      group ??
      parseGroup(await groupCommand('create', { commandId, eventId: eventId ?? undefined }));
    if (!isCurrent() || !isSameRide()) throw new Error('session_changed');
    await attachRideGroup(joined);
    if (!isCurrent()) return;
    onClose();
    openActiveRide();
  };

  const connect = () => {
    const boundTo = useRideBinding.getState().binding?.groupId;
    if (!boundTo || boundTo === groupId) {
      void act(enter);
      return;
    }
    showAlert(
      'Перейти в другую компанию?',
      'Прежняя геопередача выключится. Трек и время сохранятся.',
      [
        { text: 'Остаться', style: 'cancel' },
        { text: 'Перейти', onPress: () => void act(enter) },
      ],
    );
  };

  const leave = (isClosing: boolean) => {
    const go = async () => {
      const isUnchanged =
        useRecordingGroup.getState().group?.id === groupId &&
        useRideBinding.getState().binding?.groupId === groupId;
      if (!isUnchanged) {
        throw new Error('Компания изменилась. Откройте участников ещё раз.');
      }
      await leaveRideGroup(isClosing);
      if (isCurrent()) onClose();
    };
    showAlert(
      isClosing ? 'Закрыть группу для всех?' : 'Выйти из группы?',
      'Передача вашей геопозиции группе прекратится. Личная запись сохранится.',
      [
        { text: 'Остаться', style: 'cancel' },
        {
          text: isClosing ? 'Закрыть группу' : 'Выйти',
          style: 'destructive',
          onPress: () => void act(go),
        },
      ],
    );
  };

  return {
    group,
    isBound,
    isRecording,
    loading: lookup.isLoading,
    busy,
    now,
    error: ownError || groupError,
    clearError: () => setFailure(''),
    /** Only what this sheet asked for can be asked for again. */
    reload: ownError ? () => void act(source.reload) : undefined,
    connect,
    leave,
    /** After an answer about a group that isn't the current one. */
    show: (answer: RecordingGroup) => {
      if (!isShownCurrent) lookup.replace(answer);
    },
  };
}
