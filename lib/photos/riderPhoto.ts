import { supabase } from '@/lib/backend/client';
import { randomUuid } from '@/lib/platform/crypto';
import { encodeJpeg, pickImage } from '@/lib/platform/images';

import { decodeJpeg, scaledTo, withSize } from './photoEncoding';
import { sanitizeJpeg, type SanitizedJpeg } from './sanitizeJpeg';

export type PhotoPurpose = 'photo' | 'avatar' | 'guide';

interface Preset {
  crop: boolean;
  /** Tried in order until the result is small enough. */
  attempts: readonly { longestSide: number; quality: number }[];
  maxBytes: number;
}

const PRESETS: Record<PhotoPurpose, Preset> = {
  photo: { crop: true, attempts: [{ longestSide: 1600, quality: 0.8 }], maxBytes: Infinity },
  avatar: { crop: true, attempts: [{ longestSide: 512, quality: 0.8 }], maxBytes: Infinity },
  guide: {
    crop: false,
    attempts: [
      { longestSide: 1280, quality: 0.75 },
      { longestSide: 1024, quality: 0.65 },
      { longestSide: 768, quality: 0.6 },
    ],
    maxBytes: 614_400,
  },
};

/** Lets the rider pick an image; null when they leave without one. Fails with a message. */
export async function pickRiderPhoto(
  purpose: PhotoPurpose = 'photo',
): Promise<SanitizedJpeg | null> {
  const { crop, attempts, maxBytes } = PRESETS[purpose];
  const picked = await pickImage('library', { crop });
  if (!picked) return null;
  const image = await withSize(picked);
  for (const { longestSide, quality } of attempts) {
    const encoded = await encodeJpeg(image.uri, scaledTo(longestSide, image), quality).catch(
      () => null,
    );
    if (!encoded?.base64) throw new Error('Не удалось обработать фото');
    const photo = sanitizeJpeg(decodeJpeg(encoded.base64));
    // What is clean stays as it is: a difference means that something got through.
    if (sanitizeJpeg(photo).length !== photo.length) {
      throw new Error('Не удалось удалить метаданные фото');
    }
    if (photo.length <= maxBytes) return photo;
  }
  throw new Error('Не удалось уменьшить фото. Выберите другое изображение.');
}

/** Stores a photo for everyone to see and answers its public address. */
export async function uploadRiderPhoto(accountId: string, bytes: Uint8Array): Promise<string> {
  const { data } = await supabase.auth.getUser();
  if (data.user?.id !== accountId) {
    throw new Error('Аккаунт изменился. Откройте редактор заново');
  }
  const bucket = supabase.storage.from('rider-photos');
  const path = `${accountId}/${randomUuid()}.jpg`;
  const { error } = await bucket.upload(path, sanitizeJpeg(bytes), {
    contentType: 'image/jpeg',
    upsert: false,
  });
  if (error) throw error;
  return bucket.getPublicUrl(path).data.publicUrl;
}
