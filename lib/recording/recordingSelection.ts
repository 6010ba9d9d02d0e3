import { create } from 'zustand';

import { PERSONAL, type RecordingContext } from '@/lib/db/recordingContext';

interface RecordingSelection {
  context: RecordingContext;
  select(context: RecordingContext): void;
}

/** What the next ride is for. Pages of events and races choose it, then open the ride tab. */
export const useRecordingSelection = create<RecordingSelection>()((set) => ({
  context: PERSONAL,
  select: (context) => set({ context }),
}));
