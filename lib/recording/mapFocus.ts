import { create } from 'zustand';

import { subscribeSocialAuthIdentity } from '@/lib/account/identity';

/** What a screen of a ride group wants to have shown on the recording map. */
export interface MapFocusRequest {
  groupId: string;
  kind: 'member' | 'sos' | 'all';
  /** Of the member or the call for help. */
  id: string;
}

interface RecordingMapFocus {
  request: MapFocusRequest | null;
  focus(request: MapFocusRequest): void;
}

export const useRecordingMapFocus = create<RecordingMapFocus>()((set) => ({
  request: null,
  focus: (request) => set({ request: { ...request } }),
}));

subscribeSocialAuthIdentity(() => useRecordingMapFocus.setState({ request: null }));
