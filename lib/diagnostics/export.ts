import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { cacheDirectory, deletePath, listFiles, writeText } from '@/lib/platform/files';
import { canShareFiles, shareFile } from '@/lib/platform/share';

import { diagnosticTimeout } from './diagnosticTimeout';
import { diagnosticId } from './events';
import { buildDiagnosticReport } from './report';

/** With the new one, five reports stay. */
const KEPT_FILES = 4;
const MAX_FILE_AGE_MS = 86_400_000;

function folderOf(ownerId: string): string {
  // The id becomes part of a path, so nothing but a UUID may pass.
  if (!diagnosticId(ownerId)) throw new Error('Войдите в аккаунт для отправки диагностики.');
  return `${cacheDirectory}diagnostics/${ownerId}/`;
}

async function deleteOldReports(folder: string): Promise<void> {
  const reports = (await listFiles(folder))
    .filter(({ name }) => name.endsWith('.json'))
    .map(({ uri, modifiedAtMs }) => ({ uri, modifiedAt: modifiedAtMs ?? 0 }))
    .sort((one, other) => other.modifiedAt - one.modifiedAt);
  const oldest = wallTime() - MAX_FILE_AGE_MS;
  for (const [index, { uri, modifiedAt }] of reports.entries()) {
    if (index >= KEPT_FILES || modifiedAt < oldest) await deletePath(uri);
  }
}

/**
 * Opens the share sheet with a fresh report. False when the account changed on the way; fails with
 * a message for the rider.
 */
export async function shareDiagnostics(
  ownerId: string,
  isCurrent: () => boolean,
): Promise<boolean> {
  if (!isCurrent()) return false;
  if (!(await diagnosticTimeout(canShareFiles()))) {
    throw new Error('Отправка файлов недоступна на этом устройстве.');
  }
  if (!isCurrent()) return false;
  const report = await buildDiagnosticReport(ownerId);
  if (!isCurrent()) return false;
  const folder = folderOf(ownerId);
  await deleteOldReports(folder);
  const file = `${folder}velq-diagnostics-${randomUuid()}.json`;
  await writeText(file, JSON.stringify(report, null, 2));
  if (!isCurrent()) {
    await deletePath(file);
    return false;
  }
  await shareFile(file, {
    mimeType: 'application/json',
    typeIdentifier: 'public.json',
    title: 'Отправить диагностику VELQ',
  });
  return true;
}

export async function purgeDiagnosticFiles(ownerId: string): Promise<void> {
  await deletePath(folderOf(ownerId));
}
