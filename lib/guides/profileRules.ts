/*
 * Judges from the account's chat state, the form and the guide's record what may be done with a
 * profile, and words the reason when something may not. Sending depends on the chat state and on
 * `canSubmitProfile`; showing, editing and organizing depend on the record. There `state` is about
 * the latest draft, while `data` is the version approved last, so a profile can be in the catalog
 * while its changes wait.
 */
import { isRecord } from '@/lib/backend/record';
import { CHAT_TERMS_VERSION, type ChatState } from '@/lib/safety/chatSafety';

import { call } from './api';
import { errorsOf, type FormErrors } from './forms';
import { isProfileForm } from './profileForm';
import type { GuideProfileForm, GuideRecord, GuideState } from './records';

/* Who may send a guide's profile, what must stand in it, and what its state means. */

/** Why the profile can't be sent. Terms needn't be accepted yet: sending accepts them. */
export function profileSubmissionError(state: ChatState | null | undefined): string | undefined {
  // A state that isn't loaded yet blocks sending too. The first reason that applies is the one
  // told, so the order of these checks decides what a guide with several obstacles reads.
  if (!state) return 'Проверяем доступ к отправке анкеты…';
  if (state.account_deletion_pending) {
    return 'Удаление аккаунта запрошено. Отправка анкеты недоступна.';
  }
  if (state.suspended) {
    return 'Отправка анкеты ограничена модератором. Обратитесь в поддержку.';
  }
  if (!state.enabled) {
    return 'Отправка анкеты временно недоступна. Можно сохранить черновик на телефоне.';
  }
  if (!state.phone_verified) return 'Для отправки анкеты подтвердите номер телефона.';
  // The app can accept only the version it was built with, so another one on the server calls for
  // an update.
  if (state.terms_version !== CHAT_TERMS_VERSION) {
    return 'Правила обновились. Обновите приложение перед отправкой анкеты.';
  }
  return undefined;
}

/** Accepts the community terms before the first profile goes out. */
export async function acceptProfileTerms(): Promise<void> {
  // The answer is the state after accepting, and it passes the same checks again, as they may have
  // changed since the screen loaded. Missing acceptance is tested separately because
  // `profileSubmissionError` leaves it out.
  const state = await call<ChatState>('chat_accept_terms', { p_version: CHAT_TERMS_VERSION });
  const refusal = profileSubmissionError(state);
  if (refusal) throw new Error(refusal);
  if (!state.terms_accepted) {
    throw new Error('Не удалось сохранить согласие с правилами. Повторите отправку анкеты.');
  }
}

const MOST_AREAS = 12;
const MOST_PHOTOS = 6;

/**
 * A label alone isn't enough: the area needs a city or region id, which a stored draft that passes
 * `isProfileForm` may lack.
 */
const isPicked = ({ label, searchArea }: GuideProfileForm['areas'][number]) =>
  label.trim() !== '' && !!(searchArea?.cityId || searchArea?.regionId);

/** Counts letters as riders see them: an emoji is one. */
function fits(text: string, minimum: number, maximum: number): boolean {
  // Spreading splits the text by code points, so an emoji that takes two units of `length` counts
  // once. Spaces at the ends don't count.
  const { length } = [...text.trim()];
  return length >= minimum && length <= maximum;
}

export function profileErrors(form: GuideProfileForm): FormErrors {
  const { areas, photos } = form;
  const unless = (isRight: boolean, text: string) => (isRight ? undefined : text);
  return errorsOf({
    title: unless(
      fits(form.title, 3, 100),
      'Укажите имя или название анкеты: от 3 до 100 символов.',
    ),
    description: unless(
      fits(form.description, 10, 4000),
      'Расскажите о себе и поездках: от 10 до 4000 символов.',
    ),
    experience: unless(
      fits(form.experience, 3, 2000),
      'Опишите опыт проведения поездок: от 3 до 2000 символов.',
    ),
    areas: unless(
      areas.length > 0 && areas.length <= MOST_AREAS && areas.every(isPicked),
      'Выберите от 1 до 12 городов или регионов из списка.',
    ),
    photos: unless(photos.length <= MOST_PHOTOS, 'Можно добавить не больше 6 фотографий.'),
  });
}

const STATES: Record<GuideState, { title: string; detail: string }> = {
  draft: {
    title: 'Черновик анкеты',
    detail: 'Заполните анкету и отправьте её администратору.',
  },
  pending: {
    title: 'Анкета на проверке',
    detail: 'Администратор проверяет анкету. Мы сообщим, когда появится решение.',
  },
  approved: {
    title: 'Анкета одобрена',
    detail: 'Можно добавлять маршруты и набирать группы.',
  },
  changes: {
    title: 'Требуются исправления',
    detail: 'Исправьте анкету по замечанию администратора и отправьте её повторно.',
  },
};

export interface ProfileStatusTexts {
  title: string;
  detail: string;
  visibility: string;
  visible: boolean;
  canEdit: boolean;
  canShow: boolean;
  canOrganize: boolean;
}

function visibilityOf({ state, hidden }: GuideRecord, visible: boolean): string {
  // Suspension also ends up in the second text, unless the guide has hidden the profile as well.
  if (!visible) return hidden ? 'Вы скрыли анкету из каталога' : 'Не видна в каталоге';
  return state === 'approved' ? 'Видна в каталоге' : 'В каталоге видна ранее одобренная версия';
}

export function profileStatus(guide: GuideRecord): ProfileStatusTexts {
  const { state, hidden, suspended, data } = guide;
  // `state` plays no part: a guide whose changes are pending or sent back stays visible with the
  // approved version, and may organize.
  const visible = !!data && !hidden && !suspended;
  // A copy, because the texts are overwritten below and `STATES` serves every call.
  const texts = { ...STATES[state] };
  if (suspended) {
    texts.title = 'Публикация приостановлена';
    texts.detail = 'Публикацию может возобновить администратор. Замечание указано ниже.';
  } else if (state === 'draft' && data) {
    // A draft beside approved data is an edit, so the request to fill in the form would be out of
    // place.
    texts.detail = 'Изменения ещё не отправлены администратору.';
  }
  // Editing stops only while the moderators have the draft. Showing is offered when hiding is the
  // sole obstacle.
  return {
    ...texts,
    visibility: visibilityOf(guide, visible),
    visible,
    canEdit: state !== 'pending',
    canShow: !!data && hidden && !suspended,
    canOrganize: visible,
  };
}

/** Why routes and trips can't be added yet. */
export function organizingBlockReason(guide: GuideRecord | null | undefined): string | undefined {
  if (!guide) {
    return 'Сначала заполните анкету гида и отправьте её на проверку. После одобрения можно добавлять маршруты и туры.';
  }
  if (guide.suspended) {
    return 'Публикация приостановлена администратором. Откройте анкету, чтобы прочитать замечание. Добавление маршрутов и туров станет доступно после снятия ограничения.';
  }
  if (guide.hidden) {
    return 'Анкета скрыта из каталога. Откройте её и нажмите «Показать анкету в каталоге», чтобы снова добавлять маршруты и туры.';
  }
  // An approved version is enough, whatever became of later changes. The reasons below therefore
  // concern profiles that were never approved.
  if (guide.data) return undefined;
  if (guide.state === 'pending') {
    return 'Анкета проходит первую проверку. После одобрения здесь можно будет добавить маршруты, цены и туры.';
  }
  if (guide.state === 'changes') {
    return 'Сначала исправьте анкету по замечанию администратора и отправьте её повторно. Маршруты и туры можно добавлять после одобрения.';
  }
  return 'Сначала заполните анкету и отправьте её на проверку. Маршруты и туры можно добавлять после одобрения.';
}

/** `changed`: the form is no longer what was last sent. */
export function canSubmitProfile(
  guide: Pick<GuideRecord, 'state'> | null | undefined,
  changed: boolean,
): boolean {
  // Without a record this is the first submission. After approval there must be something new to
  // send; a draft or a returned profile can go out unchanged, a pending one can't.
  if (!guide) return true;
  return guide.state === 'approved' ? changed : guide.state !== 'pending';
}

/** The form of a draft that was kept on this phone, unless the profile has changed since. */
export function matchingProfileDraft(
  stored: unknown,
  revision: number | null,
): GuideProfileForm | undefined {
  // Before the profile exists `revision` is null and matches only a draft stored with null; one
  // without a revision is dropped.
  if (!isRecord(stored) || stored.revision !== revision) return undefined;
  return isProfileForm(stored.form) ? stored.form : undefined;
}
