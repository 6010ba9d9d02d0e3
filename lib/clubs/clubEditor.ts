import { createStore } from 'zustand/vanilla';

import { captureAccount } from '@/lib/account/accountGuard';
import { isRefusedForGood } from '@/lib/backend/refusals';
import { pickRiderPhoto } from '@/lib/photos/riderPhoto';
import type { SanitizedJpeg } from '@/lib/photos/sanitizeJpeg';
import { randomUuid } from '@/lib/platform/crypto';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';

import { getClub, runsClub, type ClubSnapshot } from './clubApi';
import { clubError, isClubConflict } from './clubErrors';
import { clubInputError, EMPTY_CLUB, type ClubInput } from './clubInput';
import { ClubSaveAttempt } from './clubSave';

interface ClubEditorState {
  /** Of a new club until it has been created, too: its page opens by it. */
  clubId: string;
  /** The club that is edited; null for a new one, and while it is being loaded. */
  club: ClubSnapshot | null;
  loading: boolean;
  loadError: string;
  form: ClubInput;
  /** What the form began with. */
  saved: ClubInput;
  photo: SanitizedJpeg | null;
  /** A photo is being picked, or the club is being saved. */
  busy: boolean;
  error: string;
  /**
   * `retry`: a save has stopped half-way and goes on with what it began with. `conflict`: the club
   * has changed meanwhile and has to be loaded again.
   */
  step: 'editing' | 'retry' | 'conflict' | 'done';
  /** The new club is there; its photo is still missing. */
  created: boolean;
  /** The new club may be there: its answer is missing. */
  uncertain: boolean;
}

function inputOf(club: ClubSnapshot): ClubInput {
  const { name, description, city, location, discipline, admission } = club;
  return { name, description, city, location, discipline, admission };
}

export function isClubChanged({ form, saved, photo }: ClubEditorState): boolean {
  return photo !== null || JSON.stringify(form) !== JSON.stringify(saved);
}

/** The form of a new club, or of the one with this id. */
export function createClubEditor(owner: string, editedId?: string) {
  const store = createStore<ClubEditorState>(() => ({
    clubId: editedId ?? randomUuid(),
    club: null,
    loading: editedId !== undefined,
    loadError: '',
    form: EMPTY_CLUB,
    saved: EMPTY_CLUB,
    photo: null,
    busy: false,
    error: '',
    step: 'editing',
    created: false,
    uncertain: false,
  }));
  const { getState, setState } = store;
  const account = captureAccount(owner);
  let attempt: ClubSaveAttempt | null = null;

  /** What comes after a change of the account is of no use to anybody. */
  const show = (changes: Partial<ClubEditorState>) => {
    if (account.isCurrent()) setState(changes);
  };

  const work = async (run: () => Promise<Partial<ClubEditorState>>) => {
    if (getState().busy) return;
    setState({ busy: true, error: '' });
    const outcome = await run().catch((error: unknown) => ({ error: clubError(error) }));
    setState({ busy: false, ...(account.isCurrent() && outcome) });
  };

  /** What a failed save leaves to the rider. */
  const afterFailure = (error: unknown): Partial<ClubEditorState> => {
    const created = attempt?.created ?? false;
    const isConflict = isClubConflict(error);
    if (!isConflict && !publicTextServerError(error)) {
      const uncertain = !editedId && !created && !isRefusedForGood(error);
      return { error: clubError(error), step: 'retry', created, uncertain };
    }
    attempt = null;
    if (!isConflict) return { error: clubError(error), step: 'editing' };
    if (editedId) return { error: clubError(error), step: 'conflict' };
    // Somebody else's club has this id: the next attempt is made with another one.
    return {
      error: 'Клуб не создан. Попробуйте ещё раз.',
      step: 'editing',
      clubId: randomUuid(),
    };
  };

  /** Reads the club that is edited; what was typed gives way to it. */
  const load = async () => {
    if (!editedId) return;
    setState({ loading: true, loadError: '' });
    try {
      const club = await getClub(editedId);
      if (!runsClub(club)) throw new Error('forbidden');
      attempt = null;
      const form = inputOf(club);
      show({ club, form, saved: form, photo: null, error: '', step: 'editing' });
    } catch (error) {
      show({ loadError: clubError(error) });
    }
    show({ loading: false });
  };

  return {
    store,
    isCurrent: account.isCurrent,
    isBusy: () => getState().busy,
    isDone: () => getState().step === 'done',
    start() {
      if (!getState().club) void load();
      return () => {};
    },
    load,
    change: (form: ClubInput) => setState({ form, error: '' }),
    pickPhoto: () =>
      work(async () => {
        const photo = await pickRiderPhoto('avatar');
        return photo ? { photo } : {};
      }),
    dropPhoto: () => setState({ photo: null }),
    save: () =>
      work(async () => {
        const { clubId, club, form, photo } = getState();
        if (!attempt) {
          const isPlaceMissing = !editedId && !form.location;
          const problem =
            clubInputError(form) ?? (isPlaceMissing ? 'Выберите город клуба на карте.' : null);
          if (problem) return { error: problem };
          attempt = new ClubSaveAttempt(owner, clubId, form, photo, club?.revision);
        }
        try {
          await attempt.run();
          return { step: 'done' };
        } catch (error) {
          return afterFailure(error);
        }
      }),
  };
}

export type ClubEditorStore = ReturnType<typeof createClubEditor>;
