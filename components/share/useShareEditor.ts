/*
 * Leads the share editor from framing a map to sending a picture. A report from the map lets
 * `makeCard` take the snapshot, a report from the card lets `send` draw and share it. Another
 * format or photo goes through `resetMap`, which drops the snapshot and starts over with a new
 * map. The three slow actions share one `useSingleAction`, so they can't overlap, and results that
 * come after `isCurrent()` has turned false are dropped.
 */
import { useEffect, useEffectEvent, useState, type RefObject } from 'react';
import type Svg from 'react-native-svg';

import type { MapViewRef } from '@/components/map/mapProps';
import { after } from '@/lib/platform/clock';
import { drawingToPng } from '@/lib/platform/drawings';
import { SHARE_HEIGHT, SHARE_WIDTH, type ShareFormat } from '@/lib/share/shareCard';
import { shareTimeout } from '@/lib/share/shareFailure';
import { pngDataUri, shareRidePng } from '@/lib/share/shareImage';
import { pickSharePhoto } from '@/lib/share/sharePhoto';

import { useSingleAction } from './useSingleAction';

const LOAD_LIMIT_MS = 20_000;

interface ShareEditorOptions {
  /** The live map. */
  map: RefObject<MapViewRef | null>;
  /** The card's drawing. */
  card: RefObject<Svg | null>;
  hasRoute: boolean;
  isCurrent: () => boolean;
}

/**
 * The two steps of the editor. While there is no snapshot, the rider frames a live map; the
 * snapshot freezes it, and the card with it is what gets sent.
 */
export function useShareEditor({ map, card, hasRoute, isCurrent }: ShareEditorOptions) {
  const [format, setFormat] = useState<ShareFormat>('story');
  const [photo, setPhoto] = useState<string | null>(null);
  const [photoError, setPhotoError] = useState<string | null>(null);
  const [snapshot, setSnapshot] = useState<string | null>(null);
  const [isCardReady, setCardReady] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { running, run } = useSingleAction(isCurrent);

  /** Names the live map: what an earlier one still reports counts for nothing. */
  const [mapNumber, setMapNumber] = useState(0);
  const [readyMap, setReadyMap] = useState<number | null>(null);
  // Each step has its own readiness. If map 0 is ready and `resetMap` raises `mapNumber` to 1,
  // then 0 no longer matches 1, and the editor waits for the new map without clearing `readyMap`.
  const isReady = snapshot ? isCardReady : readyMap === mapNumber;

  /** Back to a new live map on the whole ride. */
  const resetMap = () => {
    setSnapshot(null);
    setCardReady(false);
    setError(null);
    setMapNumber((number) => number + 1);
  };

  // An effect event sees the latest `snapshot` and `isCurrent` when the time is up, without making
  // them dependencies that would restart the timer.
  const reportLate = useEffectEvent(() => {
    if (!isCurrent()) return;
    setError(
      snapshot
        ? 'Изображение не загрузилось. Вернитесь к карте и попробуйте ещё раз.'
        : 'Карта не загрузилась. Проверьте соединение и повторите попытку.',
    );
  });
  const isPreview = snapshot !== null;
  // Each wait gets its own 20 seconds, and readiness cancels the timer. `mapNumber` is among the
  // dependencies because a retry of a map that never came leaves `isReady` false, which alone
  // would not start the time again.
  useEffect(
    () => (hasRoute && !isReady ? after(LOAD_LIMIT_MS, () => reportLate()) : undefined),
    [hasRoute, isReady, isPreview, mapNumber],
  );

  const makeCard = () => {
    const view = map.current;
    if (!isReady || !view) return;
    setError(null);
    void run({
      name: 'card',
      async work() {
        const picture = await shareTimeout(
          view.takeSnap(),
          'Карта не ответила. Попробуйте ещё раз.',
        );
        if (!isCurrent()) return;
        // The card has to wait for its own picture, so readiness from an earlier one must not
        // carry over.
        setCardReady(false);
        setSnapshot(pngDataUri(picture));
      },
      onFailure: setError,
      failure: 'Не удалось подготовить карту.',
    });
  };

  const choosePhoto = () => {
    setPhotoError(null);
    void run({
      name: 'photo',
      async work() {
        const picked = await pickSharePhoto(isCurrent);
        // A choice that was called off ends here, before `resetMap`, and so keeps the map as the
        // rider framed it.
        if (!picked || !isCurrent()) return;
        setPhoto(picked);
        resetMap();
      },
      onFailure: setPhotoError,
      failure: 'Не удалось выбрать фото. Попробуйте другое.',
    });
  };

  const send = () => {
    const drawing = card.current;
    if (!isReady || !drawing) return;
    setError(null);
    void run({
      name: 'send',
      async work() {
        const picture = await shareTimeout(
          drawingToPng(drawing, { width: SHARE_WIDTH, height: SHARE_HEIGHT[format] }),
          'Не удалось создать карточку. Попробуйте ещё раз.',
        );
        // `isCurrent` goes along because the account can change while the card is being drawn.
        await shareRidePng(picture, isCurrent);
      },
      onFailure: setError,
      failure: 'Не удалось отправить карточку.',
    });
  };

  return {
    mapNumber,
    format,
    photo,
    photoError,
    snapshot,
    error,
    isBusy: running !== null,
    isMakingCard: running === 'card',
    isReady,
    resetMap,
    makeCard,
    choosePhoto,
    send,
    chooseFormat(chosen: ShareFormat) {
      setFormat(chosen);
      resetMap();
    },
    removePhoto() {
      setPhoto(null);
      setPhotoError(null);
      resetMap();
    },
    noteMapReady(isMapReady: boolean) {
      if (!isCurrent()) return;
      // `mapNumber` comes from the render that made this handler, so a report through an older
      // handler can't make the new map ready.
      setReadyMap(isMapReady ? mapNumber : null);
      // A map that comes after the time limit still counts, and takes the message away.
      if (isMapReady) setError(null);
    },
    noteMapError() {
      if (isCurrent()) setError('Не удалось загрузить карту. Проверьте соединение.');
    },
    noteCardReady() {
      if (!isCurrent()) return;
      setCardReady(true);
      setError(null);
    },
  };
}

export type ShareEditor = ReturnType<typeof useShareEditor>;
