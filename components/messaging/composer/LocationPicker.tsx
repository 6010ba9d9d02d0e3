/*
 * Lets the rider settle on one point and an optional label, then hands both to the parent. The
 * map, GPS and the search results all write the same `point`, so the last choice wins. GPS answers
 * late, which is why each other way of choosing first calls `gps.drop`. Nothing leaves the sheet
 * until the attach button is pressed, and closing it discards the choice.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';

import { PointPicker } from '@/components/search/PointPicker';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { TYPE } from '@/components/ui/tokens';
import { validLocation, type LocationPayload } from '@/lib/messaging/messagePayload';

import { useLocationSearch } from './useLocationSearch';
import { useOwnPosition } from './useOwnPosition';

interface LocationPickerProps {
  onSelect: (point: LocationPayload) => void;
  onClose: () => void;
}

/** Chooses one point for a message: on the map, by GPS or by name. */
export function LocationPicker({ onSelect, onClose }: LocationPickerProps) {
  // Null until something is chosen, and again when the map clears its point. The attach button is
  // off for as long as `validLocation` refuses it.
  const [point, setPoint] = useState<LocationPayload | null>(null);
  // Kept apart from the point, so that the rider can name a place before choosing it or rename one
  // that was found.
  const [label, setLabel] = useState('');
  const [query, setQuery] = useState('');
  // A GPS answer replaces only the point, and a label that was already typed stays.
  const gps = useOwnPosition(setPoint);
  const { found, places, isNothing } = useLocationSearch(query);

  // For a result of the search. Its name fills the label field, where it can still be changed, and
  // the emptied query folds the list away.
  const choose = (next: LocationPayload, name = '') => {
    // Without this, a fix that was asked for earlier could arrive afterwards and replace the place
    // just chosen.
    gps.drop();
    setPoint(next);
    setLabel(name);
    setQuery('');
  };
  const attach = () => {
    if (!point) return;
    gps.drop();
    // A found place brings a label of its own. It is taken off here, so that the field alone
    // decides: with the field emptied, the point goes without any label.
    const { label: _, ...bare } = point;
    // Spaces at the ends don't count: " Лес " is sent as "Лес", and a field of spaces gives no
    // `label` key at all.
    onSelect(label.trim() ? { ...bare, label: label.trim() } : bare);
  };
  const count = found.length + places.length;
  // What is found stands below the field, where the keyboard leaves little room.
  const page = useRef<ScrollView>(null);
  useEffect(() => {
    // Runs when the number of results changes or the empty notice appears. Going from three
    // results to three others leaves the page where the rider has scrolled it.
    if (count > 0 || isNothing) page.current?.scrollToEnd({ animated: true });
  }, [count, isNothing]);

  // The sheet's own scrolling is off, because the effect above needs a ScrollView that it can
  // move. Taps are handled there while the keyboard is open, so a result can be chosen with one
  // press.
  return (
    <Sheet
      title="Метка на карте"
      subtitle="Точка останется в этом чате. Адрес и город не нужны."
      avoidKeyboard
      scroll={false}
      onClose={onClose}
      footer={
        <>
          <Button title="Отмена" kind="secondary" onPress={onClose} style={sheet.button} />
          <Button
            title="Прикрепить метку"
            disabled={!validLocation(point)}
            onPress={attach}
            style={sheet.button}
          />
        </>
      }
    >
      <ScrollView
        ref={page}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={ui.sheetContent}
        style={sheet.page}
      >
        <PointPicker
          label="Место встречи"
          initiallyOpen
          latitude={point?.latitude}
          longitude={point?.longitude}
          onChange={(latitude, longitude) => {
            // The map counts as a choice too, even when it clears the point, so a running GPS
            // request must not fill it again.
            gps.drop();
            // Half a coordinate is no point, so one null is enough to clear both. A point from the
            // map also carries no accuracy or source of an earlier one.
            setPoint(latitude === null || longitude === null ? null : { latitude, longitude });
          }}
        />
        <Button
          title={gps.locating ? 'Определяем позицию…' : 'Моё текущее положение'}
          icon="locate"
          kind="secondary"
          busy={gps.locating}
          onPress={() => void gps.locate()}
        />
        {point?.accuracyM ? (
          <Text style={TYPE.caption}>Точность GPS: около {Math.round(point.accuracyM)} м</Text>
        ) : null}
        <ErrorText text={gps.error} />
        <TextField
          label="Название метки"
          placeholder="Подпись, например: парковка у леса"
          maxLength={200}
          value={label}
          onChangeText={setLabel}
        />
        <TextField
          label="Поиск мотоместа"
          placeholder="Или найти мотоместо"
          value={query}
          onChangeText={setQuery}
        />
        {count > 0 ? (
          <ListPanel>
            {found.map((place) => (
              <ListRow
                key={`${place.sourceRef?.id} ${place.latitude} ${place.longitude}`}
                title={`${place.label} · ${place.sourceRef?.kind === 'track' ? 'трасса' : 'мотоместо'}`}
                opens={false}
                onPress={() => choose(place, place.label)}
              />
            ))}
            {places.map(({ id, name, latitude, longitude }) => (
              <ListRow
                key={id}
                title={name}
                opens={false}
                onPress={() => choose({ latitude, longitude }, name)}
              />
            ))}
          </ListPanel>
        ) : null}
        {isNothing ? <Text style={TYPE.caption}>Ничего не найдено</Text> : null}
      </ScrollView>
    </Sheet>
  );
}

/**
 * The page is as tall as its content but gives way when room is short, which keeps the footer
 * buttons visible.
 */
const sheet = StyleSheet.create({
  page: { flexGrow: 0, flexShrink: 1 },
  button: { flexGrow: 1 },
});
