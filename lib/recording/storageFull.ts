import type { FailureTexts } from '@/lib/backend/failureText';

export const STORAGE_FULL =
  'На телефоне закончилось место, заезд не сохраняется. Удалите лишние фото или видео и не закрывайте VELQ: записанное сохранится само.';

/** For whatever has to be stored on the phone, in the words of SQLite and of the phone's files. */
export const WHILE_FULL: FailureTexts[number] = [['disk is full', 'No space left'], STORAGE_FULL];
