import { useAccountState } from '@/lib/account/accountState';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { getAppActivity } from '@/lib/platform/appState';
import { wallTime } from '@/lib/platform/clock';
import {
  getBackgroundPermission,
  getForegroundPermission,
  hasServicesEnabled,
} from '@/lib/platform/location';
import { effectiveMotorcycle, readPreferredMotorcycle } from '@/lib/recording/rideMotorcycle';
import { flushRecordingPersistence, useSessionStore } from '@/lib/stores/sessionStore';
import { useRecordingGps } from '@/lib/tracking/recordingGps';

import type { WatchCommand } from './watchProtocol';

const SILENT = { interactivePermissions: false };

/** The phone is in a pocket: nothing can be asked there. */
async function assertLocation(): Promise<void> {
  const { granted } = await getForegroundPermission();
  if (!granted) throw new Error('Откройте VELQ на iPhone и разрешите доступ к геопозиции');
  const always = await getBackgroundPermission();
  if (!always.granted && getAppActivity() !== 'active') {
    throw new Error(
      'Откройте VELQ на iPhone и повторите старт. Для запуска без открытия iPhone разрешите геопозицию «Всегда»',
    );
  }
  if (!(await hasServicesEnabled())) throw new Error('Включите геолокацию на iPhone');
}

async function startRide(ownerId: string, assertTimely: () => void): Promise<void> {
  const preferred = await readPreferredMotorcycle(ownerId);
  assertTimely();
  const { isRecording, startSession } = useSessionStore.getState();
  if (isRecording) throw new Error('Заезд уже начат на iPhone');
  const own = ownMotorcycles(useAccountState.getState().motorcycles, ownerId);
  const motorcycleId = effectiveMotorcycle(own, preferred)?.id ?? null;
  if (!(await startSession({ ...SILENT, motorcycleId }))) {
    throw new Error('Не удалось начать запись');
  }
}

async function changeRide({ action, sessionId }: WatchCommand, ownerId: string): Promise<void> {
  const session = useSessionStore.getState();
  const isSameRide = session.sessionId === sessionId && session.ownerId === ownerId;
  if (!session.isRecording || !isSameRide) throw new Error('Заезд изменился');
  if (action === 'pause') {
    session.pauseSession();
    await flushRecordingPersistence();
  } else if (action === 'resume') {
    await session.resumeSession(SILENT);
  } else if (!(await session.stopSession())) {
    throw new Error('Не удалось завершить заезд');
  }
}

/** A ride that only seems to record is worse than a paused one. */
async function assertRecording(ownerId: string): Promise<void> {
  const session = useSessionStore.getState();
  const isRunning = session.isRecording && !session.isPaused;
  if (isRunning && useRecordingGps.getState().background === 'running') return;
  if (session.ownerId === ownerId) {
    session.pauseSession();
    await flushRecordingPersistence();
  }
  throw new Error('Фоновый GPS не запущен. Откройте VELQ на iPhone');
}

/** Does on the phone what the rider asked for on the watch. Fails with a text for the watch. */
export async function runRideCommand(
  command: WatchCommand,
  ownerId: string,
  isCurrent: () => boolean,
): Promise<void> {
  const { action, expiresAt } = command;
  const assertCurrent = () => {
    if (!isCurrent()) throw new Error('Аккаунт изменился');
  };
  const assertTimely = () => {
    assertCurrent();
    if (expiresAt <= wallTime()) throw new Error('Команда устарела. Повторите действие');
  };
  if (action === 'start' && useSessionStore.getState().isRecording) {
    throw new Error('Заезд уже идёт');
  }
  const needsGps = action === 'start' || action === 'resume';
  if (needsGps) {
    await assertLocation();
    assertTimely();
  }
  if (action === 'start') await startRide(ownerId, assertTimely);
  else {
    assertCurrent();
    await changeRide(command, ownerId);
  }
  assertCurrent();
  if (needsGps) await assertRecording(ownerId);
}
