import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { supabase } from '@/lib/backend/client';
import { hasCode } from '@/lib/backend/failureText';
import { pickRiderPhoto } from '@/lib/photos/riderPhoto';
import type { SanitizedJpeg } from '@/lib/photos/sanitizeJpeg';
import { randomUuid } from '@/lib/platform/crypto';

import { clubCommand, getClub, saveClub } from './clubApi';
import { isClubConflict } from './clubErrors';
import type { ClubInput } from './clubInput';

/** Stores a picture for a club and answers its path; only those who run the club may. */
export async function uploadClubAvatar(clubId: string, jpeg: SanitizedJpeg): Promise<string> {
  const account = captureAccount();
  const path = `${clubId}/${randomUuid()}.jpg`;
  const { error } = await supabase.storage
    .from('club-avatars')
    .upload(path, jpeg, { contentType: 'image/jpeg', upsert: false });
  account.assertCurrent();
  if (error) throw error;
  return path;
}

/** Has the rider pick a picture for a club and stores it; null when none was picked. */
export async function selectClubAvatar(clubId: string): Promise<string | null> {
  const account = captureAccount();
  const photo = await pickRiderPhoto('avatar');
  account.assertCurrent();
  return photo && uploadClubAvatar(clubId, photo);
}

/** Passes over the refusal to create a club that the rider has created already. */
function acceptOwnClub(id: string): (error: unknown) => Promise<void> {
  return async (error) => {
    if (!isClubConflict(error)) throw error;
    const isThere = await getClub(id).then(
      ({ role }) => role === 'owner',
      (failure: unknown) => {
        if (hasCode(failure, 'club_not_found') || hasCode(failure, 'forbidden')) return false;
        throw failure;
      },
    );
    if (!isThere) throw error;
  };
}

/**
 * Saves a club and its picture in steps. After a failure `run` goes on where it stopped, with the
 * same commands: there is never a second club.
 */
export class ClubSaveAttempt {
  created = false;
  private uploadedPath: string | undefined;
  private readonly command = randomUuid();
  private readonly avatarCommand = randomUuid();
  private readonly account: AccountGuard;

  constructor(
    owner: string,
    readonly id: string,
    private readonly input: ClubInput,
    private readonly photo: SanitizedJpeg | null,
    /** Of the club that is edited; a new one has none. */
    private readonly revision?: number,
  ) {
    this.account = captureAccount(owner);
  }

  async run(): Promise<void> {
    const { id, input, photo, revision, account } = this;
    const isNew = revision === undefined;
    account.assertCurrent();
    if (isNew && !this.created) {
      await saveClub(this.command, id, 'create', input).catch(acceptOwnClub(id));
      account.assertCurrent();
      this.created = true;
    }
    if (photo && !this.uploadedPath) {
      this.uploadedPath = await uploadClubAvatar(id, photo);
      account.assertCurrent();
    }
    const path = this.uploadedPath;
    if (!isNew) {
      const picture = path ? { avatar_path: path } : {};
      await saveClub(this.command, id, 'edit', { ...input, ...picture, revision });
    } else if (path) {
      await clubCommand(this.avatarCommand, id, 'avatar', { path });
    }
    account.assertCurrent();
  }
}
