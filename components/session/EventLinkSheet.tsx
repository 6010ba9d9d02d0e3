/*
 * Shows a searchable list of events and races and stores the rider's choice as the link of the
 * ride. Search text, scope and list length live in `lookup`, which the parent owns and each change
 * replaces as a whole, while the candidates are loaded here. A picked candidate goes through
 * `choose`, which may ask first, and then `save`. A successful save closes the sheet and tells the
 * parent; a failed one keeps it open with a message that can be tapped.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, type TextInput } from 'react-native';

import { RideSheet } from '@/components/recording/RideSheet';
import { Action } from '@/components/ui/Action';
import { SearchField } from '@/components/ui/SearchField';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { useQuery } from '@/lib/backend/useQuery';
import { COLORS } from '@/lib/config/palette';
import { setEventLink } from '@/lib/db/eventLinks';
import type { EventTarget } from '@/lib/db/eventTarget';
import type { LocalSession } from '@/lib/db/localSession';
import { showAlert } from '@/lib/platform/alerts';
import {
  eventDateLabel,
  findCandidates,
  loadEventCandidates,
  overlapsRide,
  type EventCandidate,
} from '@/lib/session/eventCandidates';

/**
 * Rows shown at first, and added by each press of "Показать ещё". With 45 matches the list shows
 * 20, then 40, then all 45, and the button goes.
 */
const STEP = 20;

/** What the rider looks for. It outlives the sheet, which may be opened again to look on. */
export interface EventLookup {
  search: string;
  isAll: boolean;
  shown: number;
}

export const FIRST_LOOKUP: EventLookup = { search: '', isAll: false, shown: STEP };

interface EventLinkSheetProps {
  session: LocalSession;
  owner: string;
  /**
   * Passed apart from the session because the ride's own field may be empty. The caller has
   * already checked it, and the overlap test needs a real end.
   */
  finishedAt: string;
  lookup: EventLookup;
  onLookup: (lookup: EventLookup) => void;
  canRemove: boolean;
  onClose: () => void;
  onSaved: () => void;
}

/** Lets the rider choose what a ride belonged to. */
export function EventLinkSheet(props: EventLinkSheetProps) {
  const { session, owner, finishedAt, lookup, onLookup, canRemove, onClose, onSaved } = props;
  const { search, isAll, shown } = lookup;
  const input = useRef<TextInput>(null);
  const [saveFailed, setSaveFailed] = useState(false);
  const candidates = useQuery(session.id, (signal) => loadEventCandidates(session, signal), {
    once: true,
  });

  const overlaps = (candidate: EventCandidate) =>
    overlapsRide(session.startedAt, finishedAt, candidate);
  // The text search applies in both scopes. In the narrow one a candidate stays if it is in the
  // rider's plans, whatever its date, or if it overlaps the ride. Cutting to `shown` happens
  // later, so the counts below refer to the filtered list.
  const listed = findCandidates(candidates.data ?? [], search).filter(
    (candidate) => isAll || candidate.mine || overlaps(candidate),
  );
  // A failed save outranks a failed load. While either message stands, the hint about an empty
  // list is held back, as the list may be empty just because loading failed.
  const message = saveFailed
    ? 'Не удалось сохранить на телефоне. Повторите выбор.'
    : candidates.error
      ? 'Не удалось загрузить события. Повторить'
      : '';

  // Null removes the link. The write must succeed before the sheet closes, since `onSaved` makes
  // the parent start a sync of what was stored.
  const save = async (target: EventTarget | null) => {
    try {
      await setEventLink(owner, session.id, target);
    } catch {
      setSaveFailed(true);
      return;
    }
    onClose();
    onSaved();
  };
  const choose = (candidate: EventCandidate) => {
    const { kind, id, title, date, cancelled } = candidate;
    // Just these four fields go into the link; city, period label and the rest serve the list
    // alone.
    const link = () => void save({ kind, id, title, date });
    // A candidate that is on and overlaps the ride is linked at once. A cancelled one, or one on
    // other dates, needs a confirmation; if both hold, the dialog speaks of the cancellation. One
    // of the rider's own plans can therefore be listed without a search and still ask.
    if (!cancelled && overlaps(candidate)) {
      link();
      return;
    }
    showAlert(
      'Привязать к этому событию?',
      cancelled
        ? 'Событие отменено. Сохранится только связь с вашим треком.'
        : 'Даты события не совпадают с заездом.',
      [
        { text: 'Отмена', style: 'cancel' },
        { text: 'Привязать', onPress: link },
      ],
    );
  };
  return (
    <RideSheet visible avoidKeyboard title="Привязать к событию" onClose={onClose}>
      <Text style={TYPE.caption}>
        Ваши планы и события на дату заезда. Можно выбрать прошедший выезд или гонку. Привязка не
        меняет трек и не включает участие в группе.
      </Text>
      <SearchField
        ref={input}
        label="Поиск события"
        placeholder="Название, город или дата ГГГГ-ММ-ДД"
        text={search}
        onChange={(text) => onLookup({ search: text, isAll, shown: STEP })}
      />
      <Action
        title={
          isAll ? 'Показать мои планы и дату заезда' : 'Все доступные события, включая прошедшие'
        }
        onPress={() => onLookup({ search, isAll: !isAll, shown: STEP })}
      />
      {candidates.isLoading || candidates.isRefreshing ? (
        <ActivityIndicator color={COLORS.accent} />
      ) : null}
      {message ? (
        <Tap
          onPress={() => {
            // One tap serves both messages: it clears the save failure and loads the candidates
            // again. The choice itself is not repeated, so the rider has to pick once more.
            setSaveFailed(false);
            void candidates.reload();
          }}
        >
          <Text accessibilityLiveRegion="polite" style={sheet.message}>
            {message}
          </Text>
        </Tap>
      ) : null}
      {listed.slice(0, shown).map((candidate) => (
        <Tap
          key={`${candidate.kind} ${candidate.id}`}
          onPress={() => choose(candidate)}
          style={sheet.row}
        >
          <Text style={TYPE.title}>{candidate.title}</Text>
          <Text style={TYPE.caption}>{describe(candidate)}</Text>
        </Tap>
      ))}
      {candidates.data && !message && listed.length === 0 ? (
        <Text style={TYPE.body}>
          Подходящих событий нет. Попробуйте «Все доступные» или измените поиск.
        </Text>
      ) : null}
      {listed.length > shown ? (
        <Action title="Показать ещё" onPress={() => onLookup({ ...lookup, shown: shown + STEP })} />
      ) : null}
      {canRemove ? <Action title="Убрать привязку" onPress={() => void save(null)} /> : null}
    </RideSheet>
  );
}

/**
 * Builds the line under a title, with empty parts dropped before joining so that no separator is
 * left over. A cancelled race without a city that is not in the plans reads "Гонка · date ·
 * Отменено". A ready period label takes precedence over the formatted date.
 */
function describe(candidate: EventCandidate): string {
  const { kind, date, timezone, periodLabel, cancelled, city, mine } = candidate;
  return [
    kind === 'event' ? 'Выезд' : 'Гонка',
    periodLabel ?? eventDateLabel(date, kind, timezone),
    cancelled && 'Отменено',
    city,
    mine && 'В ваших планах',
  ]
    .filter(Boolean)
    .join(' · ');
}

const sheet = StyleSheet.create({
  row: {
    gap: 2,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  message: { ...TYPE.body, color: COLORS.warning, paddingVertical: SPACE.s },
});
