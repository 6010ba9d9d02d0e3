/*
 * Turns whatever a guides' call has thrown into one Russian sentence for the screen. The sources
 * are asked in turn, and the first that has an answer wins: the policy for public texts, then the
 * table of server codes, then the error's own words with a general text to fall back on. The table
 * is searched by the message, so the order of its entries is part of its meaning.
 */
import { errorMessage } from '@/lib/backend/errorMessage';
import {
  failureText,
  ownWords,
  TOO_OFTEN,
  WHILE_SUSPENDED,
  type FailureTexts,
} from '@/lib/backend/failureText';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';

/** In this order: some codes are the beginning of others. */
const TEXTS: FailureTexts = Object.entries({
  insufficient_capacity:
    'Для всей компании не хватает мест. Обновите поездку и согласуйте другой состав или дату.',
  revision_conflict: 'Условия изменились. Обновите экран перед повтором.',
  trip_terms_locked:
    'Уже есть заявки. Для изменения дат или цены отмените поездку и создайте новую.',
  application_exists: 'У вас уже есть заявка на эту поездку.',
  application_closed: 'Эта заявка уже закрыта.',
  offer_expired: 'Срок предложения истёк. Попросите гида обновить условия.',
  guide_unavailable: 'Анкета гида скрыта или недоступна.',
  trip_unavailable: 'Поездка недоступна.',
  program_unavailable: 'Маршрут скрыт или недоступен.',
  moderation_required: 'Сначала отправьте анкету и дождитесь одобрения администратора.',
  guides_disabled: 'Новые публикации и заявки временно закрыты.',
  trip_closed: 'Набор закрыт или поездка уже началась.',
  invalid_description: 'Укажите название от 3 символов и описание от 10 символов.',
  invalid_photos: 'Можно добавить не больше 6 фотографий.',
  invalid_photo: 'Фото не найдено. Уберите его из анкеты и добавьте заново.',
  invalid_price_minor: 'Укажите стоимость маршрута в рублях.',
  invalid_price: 'Проверьте стоимость маршрута и единицу цены.',
  invalid_dates: 'Проверьте даты поездки: начало должно быть в будущем, окончание — позже начала.',
  invalid_request_dates: 'Выберите от одной до трёх разных будущих дат в календаре.',
  invalid_request: 'Укажите желаемые даты (3–200 символов) и пожелания (3–2000 символов).',
  invalid_terms: 'Заполните включённые услуги, доплаты и условия отмены.',
  profile_pending: 'Анкета уже на проверке. Дождитесь решения администратора.',
  profile_already_submitted: 'Эта версия анкеты уже одобрена. Сначала внесите изменения.',
  invalid_transition: 'Статус изменился. Обновите экран, чтобы увидеть доступные действия.',
  invalid_party: 'Укажите количество участников от 1 до 50.',
  exact_price_required:
    'Для группы нужна точная цена. Уберите «от» и укажите все обязательные услуги.',
  account_changed: 'Аккаунт изменился. Откройте экран заново.',
  forbidden: 'Это действие вам недоступно.',
  command_conflict: 'Повторная команда отличается. Обновите экран.',
  rate_limited: 'Слишком много действий. Повторите через минуту.',
  rental_unavailable: 'В этом маршруте нет аренды мотоциклов.',
  invalid_areas: 'Выберите территории из списка городов и регионов.',
  reason_required: 'Укажите причину решения.',
  chat_terms_required: 'Сначала примите правила общения.',
  phone_verification_required: 'Подтвердите телефон в профиле.',
  chat_terms_version_changed: 'Правила обновились. Обновите приложение перед отправкой анкеты.',
  leader_not_client: 'Ведущий не занимает клиентские места.',
  client_not_leader: 'У этого райдера уже есть заявка как у клиента.',
}).map(([code, text]) => [[code], text]);

/**
 * These come after the exact codes because 'invalid_' is also the beginning of invalid_photo,
 * invalid_party and others. Put first, it would hide their more helpful texts; here it is left for
 * the codes that have no entry of their own.
 */
const FURTHER_TEXTS: FailureTexts = [
  TOO_OFTEN,
  [['PGRST202', 'does not exist', 'schema cache'], 'Раздел гидов ещё не включён на сервере.'],
  [['invalid_'], 'Проверьте заполнение полей. Не удалось сохранить изменения.'],
];

/**
 * The promise of no duplicate rests on the command's key: the server carries out a key once, and
 * commandKey keeps it while the content stays the same. A retry under a new key would not be
 * covered.
 */
const UNKNOWN =
  'Нет подтверждения сервера. Обновите данные или повторите ту же операцию; она не создаст дубль.';

/** What the guides' screens say about any failure. Texts written for riders stay as they are. */
export function guideError(error: unknown): string {
  // Only the message goes into the search, not the error's other fields. WHILE_SUSPENDED has to
  // precede TEXTS, since forbidden_while_suspended begins with forbidden and would otherwise get
  // that more general text. The null lets a message without a match go on to ownWords.
  const message = errorMessage(error);
  return (
    publicTextServerError(error) ??
    failureText({ message }, [WHILE_SUSPENDED, ...TEXTS, ...FURTHER_TEXTS], null) ??
    ownWords(error, UNKNOWN)
  );
}
