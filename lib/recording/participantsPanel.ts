import { create } from 'zustand';

import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';

interface ParticipantsRequest {
  /** Who asked, and in which of this account's turns: the panel never opens for anybody else. */
  owner: string;
  epoch: number;
  /** The event whose group is wanted. */
  eventId: string | null;
  /** Tells two requests for the same event apart. */
  serial: number;
}

interface ParticipantsPanel {
  request: ParticipantsRequest | null;
  open(eventId?: string | null): void;
  close(): void;
}

let serial = 0;

/** Any screen can ask for the participants of the ride; the ride screen in front shows them. */
export const useParticipantsPanel = create<ParticipantsPanel>()((set) => ({
  request: null,
  open(eventId = null) {
    const owner = getSocialAuthIdentity();
    if (!owner) return;
    serial += 1;
    set({ request: { owner, epoch: getSocialAuthEpoch(), eventId, serial } });
  },
  close: () => set({ request: null }),
}));
