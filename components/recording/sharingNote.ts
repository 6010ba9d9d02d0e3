/** Said wherever a ride joins a company. */
export const SHARING_NOTE =
  'При подключении вашу геопозицию увидят все участники покатушки. Отключить трансляцию можно во время записи.';
