import { createStore } from 'zustand/vanilla';

import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { ownWords } from '@/lib/backend/failureText';

import { isRevisionConflict, sameAccount } from './classifiedsAccess';
import { getListing, refreshListingPhotos } from './classifiedsApi';
import { pickDraftPhotos } from './draftPhotos';
import { readDraft, saveDraft } from './drafts';
import {
  listingErrors,
  MAX_PHOTOS,
  type Listing,
  type ListingField,
  type ListingKind,
} from './listing';
import { prepareDraft, publishDraft } from './publishing';

export type EditorStep = 0 | 1 | 2;

export interface ListingEditorState {
  /** Null until it has loaded. */
  listing: Listing | null;
  /** What went wrong last, for the foot of the form. */
  message: string;
  /** Why photos couldn't be added. It is news while the message says the same. */
  photoMessage: string;
  /** The latest version isn't on this device. */
  saveMessage: string;
  loading: boolean;
  publishing: boolean;
  addingPhotos: boolean;
  /** A publish has found errors: they show under their fields. */
  showErrors: boolean;
  /** Someone else has published another version meanwhile. */
  conflict: boolean;
  /** Of a service; its last step is the preview. */
  step: EditorStep;
  /** The server has the listing: this editor has done its work. */
  published: boolean;
}

const INITIAL: ListingEditorState = {
  listing: null,
  message: '',
  photoMessage: '',
  saveMessage: '',
  loading: true,
  publishing: false,
  addingPhotos: false,
  showErrors: false,
  conflict: false,
  step: 0,
  published: false,
};

/** In the order in which the form shows them. */
const FIELDS: Record<ListingKind, ListingField[]> = {
  goods: ['photos', 'title', 'price', 'city', 'category', 'description', 'year'],
  service: ['category', 'title', 'description', 'photos', 'city', 'price', 'priceUnit'],
};
const FIELDS_OF_FIRST_STEP = 4;

function fieldsOf(kind: ListingKind, step: EditorStep): ListingField[] {
  if (kind === 'goods' || step === 2) return FIELDS[kind];
  return step === 0
    ? FIELDS.service.slice(0, FIELDS_OF_FIRST_STEP)
    : FIELDS.service.slice(FIELDS_OF_FIRST_STEP);
}

function newListing(id: string, ownerId: string, kind: ListingKind): Listing {
  const isService = kind === 'service';
  return {
    id,
    ownerId,
    sellerName: useAccountState.getState().profile?.name ?? '',
    title: '',
    kind,
    description: '',
    category: '',
    city: '',
    price: null,
    priceUnit: isService ? 'за работу' : '',
    photos: [],
    status: 'draft',
    hasDraft: false,
    publishedAt: null,
    details: isService ? { workplace: 'В мастерской', pricing: 'fixed' } : { condition: 'Б/у' },
  };
}

/** Which listing is edited. One that is nowhere yet is new, and of this kind. */
export interface EditedListing {
  id: string;
  kind?: ListingKind;
}

/**
 * Edits one listing of an account. Every change is on this device at once, and a publish writes it
 * there before it asks the server: whatever fails, the rider's latest version stays.
 */
export function createListingEditor(owner: string, { id, kind }: EditedListing) {
  const store = createStore<ListingEditorState>(() => INITIAL);
  const { getState, setState } = store;
  const epoch = getSocialAuthEpoch();

  const isCurrent = () => sameAccount(owner, epoch);
  /** The listing, unless it may not change now. */
  const editable = () => {
    const { listing, publishing, published } = getState();
    return publishing || published || !isCurrent() ? null : listing;
  };

  const readPublished = async (listingId: string) => {
    const listing = await getListing(listingId);
    if (listing?.ownerId === owner) return listing;
    throw new Error('Объявление недоступно для редактирования');
  };

  const persist = (listing: Listing) => {
    const end = (saveMessage: string) => {
      if (getState().listing === listing) setState({ saveMessage });
    };
    saveDraft(listing).then(
      () => end(''),
      () => end('Черновик не сохранён на устройстве.'),
    );
  };

  const change = (patch: Partial<Listing>) => {
    const shown = editable();
    if (!shown) return;
    const listing = { ...shown, ...patch, hasDraft: true };
    setState({ listing, message: '' });
    persist(listing);
  };

  /** Links to published photos last ten minutes, a draft lasts for months. */
  async function renewPhotos(draft: Listing) {
    if (!draft.photos.some((photo) => /^https?:/.test(photo))) return;
    const renewed = await refreshListingPhotos(draft).catch(() => null);
    if (renewed && editable() === draft) setState({ listing: renewed });
  }

  async function load() {
    setState({ loading: true, message: '' });
    if (!isCurrent()) return;
    try {
      const draft = await readDraft(owner, id);
      if (!isCurrent()) return;
      const listing = draft ?? (kind ? newListing(id, owner, kind) : await readPublished(id));
      if (!isCurrent()) return;
      setState({ listing, step: listing.draftStep ?? 0, loading: false });
      if (draft) await renewPhotos(draft);
    } catch (error) {
      if (!isCurrent()) return;
      setState({ loading: false, message: ownWords(error, 'Не удалось открыть объявление') });
    }
  }

  const goStep = (step: EditorStep) => {
    setState({ step, showErrors: false, message: '' });
    const { listing } = getState();
    if (listing?.kind === 'service' && listing.draftStep !== step) change({ draftStep: step });
  };

  async function addPhoto() {
    const listing = editable();
    const free = MAX_PHOTOS - (listing?.photos.length ?? 0);
    if (!listing || getState().addingPhotos || free < 1) return;
    setState({ addingPhotos: true, message: '' });
    try {
      const added = await pickDraftPhotos(owner, listing.id, free, isCurrent);
      // The rider may have removed or moved some meanwhile.
      const photos = editable()?.photos ?? [];
      if (added.length > 0) change({ photos: [...photos, ...added] });
    } catch (error) {
      const message = ownWords(error, 'Не удалось добавить фото');
      if (isCurrent()) setState({ message, photoMessage: message });
    }
    setState({ addingPhotos: false });
  }

  /** Publishes, unless there is a field that is wrong, which it answers, or a next step. */
  async function submit(): Promise<ListingField | 'next' | null> {
    const listing = editable();
    const { step, addingPhotos } = getState();
    if (!listing || addingPhotos) return null;
    const errors = listingErrors(listing);
    const wrong = fieldsOf(listing.kind, step).find((field) => errors[field]);
    if (wrong) {
      const isOnFirst = fieldsOf('service', 0).includes(wrong);
      const isPreview = listing.kind === 'service' && step === 2;
      setState({
        showErrors: true,
        message: errors[wrong],
        step: isPreview ? (isOnFirst ? 0 : 1) : step,
      });
      return wrong;
    }
    if (listing.kind === 'service' && step < 2) {
      goStep(step === 0 ? 1 : 2);
      return 'next';
    }
    setState({ publishing: true, message: '' });
    try {
      await publish(listing);
    } catch (error) {
      if (isCurrent()) {
        setState({
          conflict: isRevisionConflict(error),
          message: ownWords(error, 'Не удалось опубликовать. Повторите попытку.'),
        });
      }
    }
    setState({ publishing: false });
    return null;
  }

  async function publish(listing: Listing) {
    await saveDraft(listing);
    const draft = await prepareDraft(listing);
    if (!isCurrent()) return;
    await saveDraft(draft);
    if (!isCurrent()) return;
    setState({ listing: draft });
    await publishDraft(draft);
    if (isCurrent()) setState({ published: true });
  }

  /** Gives up the changes for what is published. */
  async function replaceConflictingDraft() {
    const draft = editable();
    if (!draft || getState().addingPhotos) return;
    setState({ publishing: true });
    try {
      const listing = await readPublished(draft.id);
      if (isCurrent()) await saveDraft(listing);
      if (isCurrent()) {
        setState({
          listing,
          conflict: false,
          saveMessage: '',
          message: '',
          showErrors: false,
          step: 0,
        });
      }
    } catch {
      if (isCurrent()) setState({ message: 'Не удалось загрузить опубликованную версию' });
    }
    setState({ publishing: false });
  }

  return {
    store,
    isBusy: () => getState().publishing || getState().addingPhotos,
    isDone: () => getState().published,
    start() {
      if (!getState().listing) void load();
      return () => {};
    },
    load,
    change,
    detail(key: string, value: string) {
      change({ details: { ...getState().listing?.details, [key]: value } });
    },
    saveAgain() {
      const { listing } = getState();
      if (listing) persist(listing);
    },
    goStep,
    addPhoto,
    submit,
    replaceConflictingDraft,
  };
}

export type ListingEditor = ReturnType<typeof createListingEditor>;
