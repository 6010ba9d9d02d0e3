import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { persistMedia } from '@/lib/messaging/localMedia';
import type { MediaFile } from '@/lib/messaging/outbox';
import { showAlert } from '@/lib/platform/alerts';
import { requestMicrophonePermission, useVoiceRecorder } from '@/lib/platform/audio';
import { every } from '@/lib/platform/clock';
import { useIsSeen } from '@/lib/platform/useIsSeen';

import { useIsLive } from '../useIsLive';

const SHORTEST_MS = 800;
const LONGEST_MS = 300_000;
const LOOK_MS = 200;

type Phase = 'idle' | 'starting' | 'recording' | 'finishing';

/** Records one voice message. It ends after five minutes, and when the rider looks elsewhere. */
export function useVoiceNote(owner: string, onRecorded: (file: MediaFile) => Promise<void>) {
  const recorder = useVoiceRecorder();
  const isLive = useIsLive(owner);
  const isSeen = useIsSeen();
  const [phase, setPhase] = useState<Phase>('idle');
  const [seconds, setSeconds] = useState(0);
  /** Known at once, unlike the state: a press, the limit and the way out may come together. */
  const current = useRef<Phase>('idle');
  const wasLeft = useRef(false);

  const enter = (next: Phase) => {
    current.current = next;
    if (isLive()) setPhase(next);
  };
  const giveUp = async (title: string) => {
    await recorder.release().catch(() => {});
    if (isLive()) showAlert(title);
  };

  const start = async () => {
    if (current.current !== 'idle') return;
    enter('starting');
    wasLeft.current = false;
    const isWanted = () => isLive() && !wasLeft.current;
    let isRecording = false;
    try {
      const isAllowed = await requestMicrophonePermission();
      // The phone's question takes the app out of the front, but the rider hasn't left.
      wasLeft.current = false;
      if (isWanted() && !isAllowed) {
        showAlert(
          'Нужен доступ к микрофону',
          'Разрешите микрофон в настройках или отправьте текст.',
        );
      } else if (isWanted()) {
        await recorder.prepare();
        isRecording = isWanted();
        if (isRecording) recorder.start();
        else await recorder.release();
      }
    } catch {
      isRecording = false;
      await giveUp('Не удалось начать запись');
    }
    setSeconds(0);
    enter(isRecording ? 'recording' : 'idle');
  };

  const finish = async ({ discard = false } = {}) => {
    if (current.current !== 'recording') return;
    enter('finishing');
    const durationMs = recorder.durationMs();
    try {
      const uri = await recorder.stop();
      if (!isLive() || discard) return;
      if (durationMs < SHORTEST_MS) showAlert('Запись слишком короткая');
      else if (uri) await onRecorded(await persistMedia(owner, uri, 'audio', 'audio/mp4'));
    } catch {
      await giveUp('Не удалось сохранить запись');
    } finally {
      enter('idle');
    }
  };

  const look = useEffectEvent(() => {
    const durationMs = recorder.durationMs();
    setSeconds(Math.floor(durationMs / 1000));
    if (durationMs >= LONGEST_MS) void finish();
  });
  useEffect(() => {
    if (phase === 'recording') return every(LOOK_MS, look);
  }, [phase]);

  const leave = useEffectEvent(() => {
    wasLeft.current = true;
    void finish();
  });
  useEffect(() => {
    if (!isSeen) leave();
  }, [isSeen]);
  useEffect(
    () => () => {
      wasLeft.current = true;
      // The microphone must not stay open behind a chat that is closed.
      if (current.current === 'recording') recorder.stop().catch(() => {});
    },
    [recorder],
  );

  return {
    isRecording: phase === 'recording',
    isBusy: phase === 'starting' || phase === 'finishing',
    seconds,
    start,
    finish,
  };
}
