import { ACCOUNT_CHANGED, captureAccount, whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch } from '@/lib/account/identity';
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
  readonly epoch = getSocialAuthEpoch();
  private uploadedPath: string | undefined;
  private readonly command = randomUuid();
  private readonly avatarCommand = randomUuid();

  constructor(
    readonly owner: string,
    readonly id: string,
    private readonly input: ClubInput,
    private readonly photo: SanitizedJpeg | null,
    /** Of the club that is edited; a new one has none. */
    private readonly revision?: number,
  ) {}

  /** Fails for another account, and once the account has changed. */
  assertOwner(): void {
    if (!whileAccount(this.owner, this.epoch)()) throw new Error(ACCOUNT_CHANGED);
  }

  async run(): Promise<void> {
    const { id, input, photo, revision } = this;
    const isNew = revision === undefined;
    this.assertOwner();
    if (isNew && !this.created) {
      await saveClub(this.command, id, 'create', input).catch(acceptOwnClub(id));
      this.assertOwner();
      this.created = true;
    }
    if (photo && !this.uploadedPath) {
      this.uploadedPath = await uploadClubAvatar(id, photo);
      this.assertOwner();
    }
    const path = this.uploadedPath;
    if (!isNew) {
      const picture = path ? { avatar_path: path } : {};
      await saveClub(this.command, id, 'edit', { ...input, ...picture, revision });
    } else if (path) {
      await clubCommand(this.avatarCommand, id, 'avatar', { path });
    }
    this.assertOwner();
  }
}
