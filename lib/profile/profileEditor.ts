import { createStore } from 'zustand/vanilla';

import { ACCOUNT_CHANGED, captureAccount } from '@/lib/account/accountGuard';
import { profileRequest } from '@/lib/account/profileRequest';
import { riderText } from '@/lib/backend/failureText';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { after } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { takeTurns } from '@/lib/platform/turns';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import { useAuthStore } from '@/lib/signIn/authStore';
import { getRider, PROFILE_HALF_SAVED, saveRider } from '@/lib/social/riderApi';

import { createAvatarActions, NO_AVATAR_WORK, type AvatarWork } from './avatarActions';
import { createGarageActions } from './garageActions';
import {
  clearProfileDraft,
  profileDraft,
  readProfileDraft,
  writeProfileDraft,
  type DraftFields,
  type ProfileDraft,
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

/** Why a save failed; the rider can repeat it. */
export function errorText(error: unknown): string {
  return riderText(error, [ACCOUNT_CHANGED, PROFILE_HALF_SAVED], SAVE_FAILED);
}

/** Without a network the draft is all there is of the texts; the rest is as last known here. */
function formFromDraft(owner: string, { fields }: ProfileDraft): RiderForm {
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
 * stays unsaved, whatever becomes of the save.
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
  let leftWithDraft = false;
  let cancelAutosave = () => {};

  const isCurrent = () => account.isCurrent() && useAuthStore.getState().profile?.id === owner;
  const newLinkId = () => String(nextLinkId++);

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
      const form = profile
        ? { ...toRiderForm(profile), ...draft.fields }
        : formFromDraft(owner, draft);
      const ids = draft.links.map(({ id }) => Number(id)).filter(Number.isSafeInteger);
      nextLinkId = Math.max(-1, ...ids) + 1;
      pending = true;
      revision += 1;
      setState({
        loading: false,
        form,
        links: draft.links,
        unsaved: true,
        restored: true,
        status: 'Восстановлены несохранённые изменения. Проверьте поля и сохраните.',
      });
      void keepDraft();
    } else if (profile) {
      const form = toRiderForm(profile);
      const links = form.social_links.map((url) => socialLinkDraft(url, newLinkId()));
      setState({ loading: false, form, links });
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
    const kept = await writeProfileDraft(owner, profileDraft(token(), form, links)).then(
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
    const parsed = links
      .filter(({ value }) => value.trim())
      .map(({ network, value }) => parseSocialLink(network, value));
    const urls = parsed.flatMap(({ url }) => url ?? []);
    const candidate = { ...form, social_links: urls };
    const errors = validateRiderForm(candidate);
    if (urls.length < parsed.length) errors.social_links = 'Проверьте выделенные соцсети.';
    setState({ errors, showLinkErrors: true });
    if (Object.keys(errors).length > 0) {
      setState({
        saving: false,
        failed: true,
        status: 'Есть несохранённые изменения. Проверьте выделенные поля.',
      });
      return;
    }
    pending = false;
    setState({ saving: true, failed: false, status: 'Сохраняем…' });
    const started = { revision, token: token() };
    await inTurn(() => send(candidate, started));
  }

  async function send(
    candidate: RiderForm,
    started: { revision: number; token: string },
  ): Promise<void> {
    if (!isCurrent()) return;
    const isNewest = () => revision === started.revision;
    try {
      await saveRider(candidate, { preserveAvatar: true });
    } catch (error) {
      if (!isCurrent() || !isNewest()) return;
      pending = true;
      setState({
        saving: false,
        failed: true,
        status: publicTextServerError(error) ?? errorText(error),
      });
      return;
    }
    if (!isCurrent()) return;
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
    if (!isNewest()) return;
    setState({
      saving: false,
      ...(!shown && { status: `${SAVED}. Обзор обновится при следующем открытии.` }),
    });
  }

  const { followMotorcycles, ...garage } = createGarageActions(owner, isCurrent, store);

  return {
    store,
    isCurrent,

    /** Loads the profile. Returns the end of the editor, which saves what is still pending. */
    open(): () => void {
      isOpen = true;
      const unfollow = followMotorcycles();
      void load();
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
