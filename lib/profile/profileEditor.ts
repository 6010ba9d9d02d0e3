import { createStore } from 'zustand/vanilla';

import { captureAccount } from '@/lib/account/accountGuard';
import { profileRequest } from '@/lib/account/profileRequest';
import { hasCode, ownWords, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { after } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { takeTurns } from '@/lib/platform/turns';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { useAuthStore } from '@/lib/signIn/authStore';
import { getRider, OWNER_UNKNOWN, saveRider } from '@/lib/social/riderApi';
import { rebase } from '@/lib/writing/rebase';

import { createAvatarActions, NO_AVATAR_WORK, type AvatarWork } from './avatarActions';
import { createGarageActions } from './garageActions';
import {
  clearProfileDraft,
  draftFields,
  profileDraft,
  readProfileDraft,
  writeProfileDraft,
  type DraftFields,
  type WrittenProfile,
} from './profileDraft';
import {
  toRiderForm,
  validateRiderForm,
  type RiderForm,
  type RiderFormErrors,
  type RiderFormField,
} from './riderForm';
import {
  parseSocialLink,
  socialLinkDraft,
  type SocialLink,
  type SocialNetwork,
} from './socialLinks';

const AUTOSAVE_MS = 700;

const SAVES_ITSELF = 'Изменения сохраняются автоматически';
const SAVED = 'Изменения сохранены';
const RESTORED = 'Восстановлены несохранённые изменения. Проверьте поля и сохраните.';
const SAVE_FAILED =
  'Не удалось сохранить изменения. Проверьте подключение и повторите — заполненные поля остались на экране.';
const DRAFT_NOT_KEPT =
  'Не удалось сохранить черновик на устройстве. Не закрывайте редактор до сохранения.';

export interface ProfileEditorState extends AvatarWork {
  loading: boolean;
  /** Null until it is loaded. */
  form: RiderForm | null;
  links: SocialLink[];
  /** Picked since the editor was opened. */
  place: PickedPlace | null;
  errors: RiderFormErrors;
  /** Also those of links that the rider hasn't left yet. */
  showLinkErrors: boolean;
  status: string;
  draftNotice: string;
  saving: boolean;
  /** The last save. */
  failed: boolean;
  /** There are changes that the server hasn't confirmed. */
  unsaved: boolean;
  /** The form comes from a draft and wasn't touched since. */
  restored: boolean;
}

/** What riders read of a failed save as it says it; not every such failure has a code. */
const TOLD = ['Аккаунт изменился', 'Настройки опыта сохранены', WHILE_SUSPENDED[1]];

/** Why a save failed; the rider can repeat it. */
export function errorText(error: unknown): string {
  // Nobody could be asked whose session it is: that is no change of the account.
  if (hasCode(error, OWNER_UNKNOWN)) return SAVE_FAILED;
  const text = ownWords(error, SAVE_FAILED);
  return TOLD.some((words) => text.includes(words)) ? text : SAVE_FAILED;
}

/** The links as addresses; what is none yet stays as it was typed. */
function addressesOf(links: readonly SocialLink[]): string[] {
  return links
    .filter(({ value }) => value.trim())
    .map(({ network, value }) => parseSocialLink(network, value).url ?? value);
}

/** A town means nothing without its region. */
const TOGETHER = [['city', 'region']] as const;

/** Without a network the draft is all there is of the texts; the rest is as last known here. */
function formFromDraft(owner: string, fields: DraftFields): RiderForm {
  const { profile, motorcycles } = useAuthStore.getState();
  return {
    id: owner,
    ...fields,
    start_number: fields.start_number ?? null,
    avatar_url: profile?.avatar_url ?? null,
    social_links: [],
    motorcycles: ownMotorcycles(motorcycles, owner),
  };
}

/**
 * The rider's own profile in the making. Each change is kept on the device at once and saved when
 * the rider pauses. A save counts by the revision that it was started with: what was typed since
 * stays unsaved, whatever becomes of the save. Only the rider's changes are laid over the profile,
 * which another phone may have changed since.
 */
export function createProfileEditor(owner: string) {
  const store = createStore<ProfileEditorState>(() => ({
    ...NO_AVATAR_WORK,
    loading: true,
    form: null,
    links: [],
    place: null,
    errors: {},
    showLinkErrors: false,
    status: '',
    draftNotice: '',
    saving: false,
    failed: false,
    unsaved: false,
    restored: false,
  }));
  const { getState, setState } = store;
  const account = captureAccount(owner);
  const instance = randomUuid();
  const inTurn = takeTurns();
  let isOpen = false;
  let revision = 0;
  let nextLinkId = 0;
  /** There are changes that no save has taken yet. */
  let pending = false;
  /** Saves that are under way. */
  let running = 0;
  /** What the rider's changes began with; null when only an older draft knows. */
  let base: WrittenProfile | null = null;
  let leftWithDraft = false;
  let cancelAutosave = () => {};

  const isCurrent = () => account.isCurrent() && useAuthStore.getState().profile?.id === owner;
  const newLinkId = () => String(nextLinkId++);
  const rowsOf = (urls: string[]) => urls.map((url) => socialLinkDraft(url, newLinkId()));
  const writtenIn = (form: RiderForm, links = rowsOf(form.social_links)): WrittenProfile => ({
    ...draftFields(form),
    social_links: addressesOf(links),
  });

  /** Rows of links that say the same stay as they were typed. */
  function show({ social_links: urls, ...fields }: WrittenProfile): void {
    const { form, links } = getState();
    if (!form) return;
    const isSame = String(addressesOf(links)) === String(urls);
    setState({ form: { ...form, ...fields }, links: isSame ? links : rowsOf(urls) });
  }

  async function load(): Promise<void> {
    setState({ loading: true, status: '' });
    const draft = await readProfileDraft(owner).catch(() => {
      setState({ draftNotice: 'Не удалось прочитать черновик на устройстве.' });
      return null;
    });
    const profile = await profileRequest(() => getRider(owner)).catch(() => null);
    if (!isOpen) return;
    if (!isCurrent()) {
      setState({ loading: false });
    } else if (draft) {
      const written = { ...draft.fields, social_links: addressesOf(draft.links) };
      const ids = draft.links.map(({ id }) => Number(id)).filter(Number.isSafeInteger);
      nextLinkId = Math.max(-1, ...ids) + 1;
      pending = true;
      revision += 1;
      setState({
        loading: false,
        form: profile ? toRiderForm(profile) : formFromDraft(owner, draft.fields),
        links: draft.links,
        unsaved: true,
        restored: true,
        status: RESTORED,
      });
      base = draft.base ?? null;
      if (profile) {
        const current = writtenIn(toRiderForm(profile));
        show(rebase({ ...current, ...written }, base ?? current, current, TOGETHER));
        base = current;
      }
      void keepDraft();
    } else if (profile) {
      const form = toRiderForm(profile);
      base = writtenIn(form);
      setState({ loading: false, form, links: rowsOf(form.social_links) });
    } else {
      setState({
        loading: false,
        status: 'Не удалось загрузить профиль. Проверьте подключение и повторите.',
      });
    }
  }

  const token = () => `${instance}:${revision}`;

  /** Answers whether what is on the screen is now on the device as well. */
  async function keepDraft(): Promise<boolean> {
    const { form, links } = getState();
    if (!form) return false;
    const draft = { ...profileDraft(token(), form, links), ...(base && { base }) };
    const kept = await writeProfileDraft(owner, draft).then(
      () => true,
      () => false,
    );
    setState({ draftNotice: kept ? 'Черновик сохранён на этом устройстве' : DRAFT_NOT_KEPT });
    return kept;
  }

  /** Nothing is sent that the rider only found again, or chose to leave for later. */
  function saveByItself(): void {
    if (pending && !getState().restored && !leftWithDraft) void save();
  }

  function saveSoon(): void {
    cancelAutosave();
    cancelAutosave = after(AUTOSAVE_MS, saveByItself);
  }

  function changed(
    changes: Partial<ProfileEditorState>,
    ...fields: (RiderFormField | keyof DraftFields)[]
  ): void {
    pending = true;
    revision += 1;
    const errors = Object.entries(getState().errors).filter(
      ([field]) => !fields.includes(field as RiderFormField),
    );
    setState({
      ...changes,
      errors: Object.fromEntries(errors),
      unsaved: true,
      restored: false,
      status: SAVES_ITSELF,
    });
    void keepDraft();
    saveSoon();
  }

  async function save(): Promise<void> {
    const { form, links } = getState();
    if (!form || !pending) return;
    const written = writtenIn(form, links);
    const candidate = { ...form, ...written };
    const errors = validateRiderForm(candidate);
    if (links.some(({ network, value }) => value.trim() && parseSocialLink(network, value).error)) {
      errors.social_links = 'Проверьте выделенные соцсети.';
    }
    setState({ errors, showLinkErrors: true });
    if (Object.keys(errors).length > 0) {
      setState({
        failed: true,
        status: 'Есть несохранённые изменения. Проверьте выделенные поля.',
      });
      return;
    }
    pending = false;
    running += 1;
    setState({ saving: true, failed: false, status: 'Сохраняем…' });
    const started = { revision, token: token() };
    await inTurn(() => send(written, started));
    running -= 1;
    if (running === 0) setState({ saving: false });
  }

  async function send(
    written: WrittenProfile,
    started: { revision: number; token: string },
  ): Promise<void> {
    if (!isCurrent()) return;
    const isNewest = () => revision === started.revision;
    let saved = written;
    try {
      const profile = await profileRequest(() => getRider(owner));
      const { form } = getState();
      if (!isCurrent() || !form) return;
      if (profile && base) {
        saved = rebase(written, base, writtenIn(toRiderForm(profile)), TOGETHER);
      }
      await saveRider({ ...form, ...saved }, { preserveAvatar: true });
    } catch (error) {
      if (!isCurrent() || !isNewest()) return;
      pending = true;
      setState({ failed: true, status: publicTextServerError(error) ?? errorText(error) });
      return;
    }
    const { form, links } = getState();
    if (!isCurrent() || !form) return;
    base = saved;
    show(rebase(writtenIn(form, links), written, saved, TOGETHER));
    // In the same step, so that no draft of this revision can be written after its removal.
    if (isNewest()) setState({ unsaved: false, restored: false, draftNotice: '', status: SAVED });
    await clearProfileDraft(owner, started.token).catch(() => {});
    const shown = await useAuthStore
      .getState()
      .fetchProfile()
      .then(
        () => true,
        () => false,
      );
    if (!isNewest() || shown) return;
    setState({ status: `${SAVED}. Обзор обновится при следующем открытии.` });
  }

  const { followMotorcycles, ...garage } = createGarageActions(owner, isCurrent, store);

  return {
    store,
    isCurrent,
    isBusy: () => getState().saving || getState().avatarBusy,

    /** Loads the profile. Its end saves what is still pending. */
    start(): () => void {
      isOpen = true;
      // What is opened again while an earlier save was under way is a draft like any other.
      if (leftWithDraft && pending) setState({ restored: true, failed: false, status: RESTORED });
      leftWithDraft = false;
      const unfollow = followMotorcycles();
      if (!getState().form) void load();
      return () => {
        isOpen = false;
        unfollow();
        cancelAutosave();
        saveByItself();
      };
    },
    load,
    save,

    change(fields: Partial<DraftFields>): void {
      const { form } = getState();
      if (!form) return;
      changed({ form: { ...form, ...fields } }, ...(Object.keys(fields) as (keyof DraftFields)[]));
    },
    choosePlace(place: PickedPlace): void {
      const { form } = getState();
      if (!form) return;
      const { city, region } = place;
      changed({ place, form: { ...form, city, region } }, 'location');
    },
    changeLinks(links: SocialLink[]): void {
      changed({ links }, 'social_links');
    },
    /** An empty row says nothing yet, so there is nothing to save. */
    addLink(network: SocialNetwork): void {
      setState({ links: [...getState().links, { id: newLinkId(), network, value: '' }] });
      if (getState().unsaved) void keepDraft();
    },

    /** Answers whether the editor may be closed without losing anything. */
    async leaveWithDraft(): Promise<boolean> {
      // The save may have ended while the rider was being asked.
      if (!getState().unsaved) return true;
      leftWithDraft = await keepDraft();
      return leftWithDraft;
    },

    ...createAvatarActions(owner, isCurrent, store),
    ...garage,
  };
}

export type ProfileEditor = ReturnType<typeof createProfileEditor>;
