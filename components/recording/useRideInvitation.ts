import { useEffect, useState } from 'react';

import { backOr } from '@/components/header/safeBack';
import { useLeadOn } from '@/components/header/useLeadOn';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { showAlert } from '@/lib/platform/alerts';
import { useRetryOnline } from '@/lib/platform/networkReturn';
import {
  declineRideInvitation,
  joinRideInvitation,
  previewRideInvitation,
} from '@/lib/recording/bindRide';
import { useRideBinding } from '@/lib/recording/rideBinding';
import { rideError } from '@/lib/recording/rideError';
import type { RideInvitation } from '@/lib/recording/rideInvitations';

import { showGpsStartFailure } from './gpsAlerts';
import { openActiveRide } from './openActiveRide';
import { startCompanyRide } from './startCompanyRide';

/** An invitation into a group, and the rider's answer to it. */
export function useRideInvitation(groupId: string, chosenId: string | null) {
  const identity = useSocialAuthIdentity();
  const [attempt, setAttempt] = useState(0);
  const [invitation, setInvitation] = useState<RideInvitation | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState('');
  /** The rider's last answer was no: `error` tells of that, and not of joining. */
  const [hasDeclined, setDeclined] = useState(false);
  const [isPickerOpen, setPickerOpen] = useState(false);
  const { busy, run } = useOneAtATime();
  const leadOn = useLeadOn();

  const source = `${groupId}:${identity}:${attempt}`;
  const [lastSource, setLastSource] = useState(source);
  if (source !== lastSource) {
    setLastSource(source);
    setInvitation(null);
    setError('');
    setLoading(true);
  }
  useEffect(() => {
    let isCurrent = true;
    previewRideInvitation(groupId)
      .then(
        (answer) => isCurrent && setInvitation(answer),
        (failure: unknown) => isCurrent && setError(rideError(failure)),
      )
      .finally(() => isCurrent && setLoading(false));
    return () => void (isCurrent = false);
  }, [groupId, identity, attempt]);

  const reload = () => setAttempt(attempt + 1);
  useRetryOnline(!loading && !invitation, reload);

  const act = (action: (isSameAccount: () => boolean) => Promise<void>) =>
    run(async () => {
      if (!identity) return;
      const isSameAccount = whileAccount(identity);
      if (!isSameAccount()) return;
      setError('');
      await action(isSameAccount).catch((failure: unknown) => {
        if (isSameAccount()) setError(rideError(failure));
      });
    });

  const accept = () =>
    act(async (isSameAccount) => {
      setDeclined(false);
      const start = await startCompanyRide(identity!, chosenId);
      if (start === 'unchosen') setPickerOpen(true);
      else if (start === 'refused') showGpsStartFailure();
      if (start !== 'recording') return;
      await joinRideInvitation(groupId);
      if (isSameAccount()) leadOn(openActiveRide);
    });

  const request = () => {
    const boundTo = useRideBinding.getState().binding?.groupId;
    if (!boundTo || boundTo === groupId) {
      void accept();
      return;
    }
    showAlert(
      'Перейти в другую компанию?',
      'Геопередача прежней компании выключится. Трек, время и пауза сохранятся.',
      [
        { text: 'Остаться', style: 'cancel' },
        { text: 'Перейти', onPress: () => void accept() },
      ],
    );
  };

  const decline = () =>
    act(async (isSameAccount) => {
      setDeclined(true);
      await declineRideInvitation(groupId);
      if (isSameAccount()) leadOn(() => backOr('/(tabs)/go'));
    });

  return {
    invitation,
    loading,
    error,
    hasDeclined,
    clearError: () => setError(''),
    busy,
    isPickerOpen,
    setPickerOpen,
    reload,
    request,
    decline,
  };
}
