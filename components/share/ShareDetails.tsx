import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { TextField } from '@/components/ui/TextField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { SHARE_TERRAINS, type ShareTerrain } from '@/lib/share/shareCard';

import type { ShareEditor } from './useShareEditor';

interface ShareDetailsProps {
  editor: ShareEditor;
  place: string;
  onPlace: (place: string) => void;
  terrain: ShareTerrain;
  onTerrain: (terrain: ShareTerrain) => void;
  isLookingUp: boolean;
  /** Left out when the route can't tell. */
  onLookUp?: () => void;
}

/** Where the ride was, in the rider's words, and a photo of it. */
export function ShareDetails({
  editor,
  place,
  onPlace,
  terrain,
  onTerrain,
  isLookingUp,
  onLookUp,
}: ShareDetailsProps) {
  const { isBusy, photo, photoError } = editor;
  return (
    <View style={sheet.details}>
      <Text style={TYPE.strong}>Где катались</Text>
      <TextField
        label="Место заезда"
        labelHidden
        placeholder="Город, район или название места"
        maxLength={72}
        editable={!isBusy}
        value={place}
        onChangeText={onPlace}
        hint={
          isLookingUp
            ? 'Ищем место по маршруту…'
            : 'Можно уточнить название или оставить поле пустым.'
        }
      />
      <View accessibilityRole="radiogroup" style={sheet.choices}>
        {SHARE_TERRAINS.map((choice) => (
          <Choice
            key={choice}
            label={choice || 'Только место'}
            selected={choice === terrain}
            disabled={isBusy}
            onPress={() => onTerrain(choice)}
          />
        ))}
      </View>
      {isLookingUp || !onLookUp ? null : (
        <Action title="Определить по маршруту" disabled={isBusy} onPress={onLookUp} />
      )}
      <Button
        kind="secondary"
        icon="camera"
        title={photo ? 'Заменить фото' : 'Добавить фото с заезда'}
        disabled={isBusy}
        onPress={editor.choosePhoto}
      />
      {photo ? <Action title="Убрать фото" disabled={isBusy} onPress={editor.removePhoto} /> : null}
      {photoError ? (
        <Text role="alert" accessibilityLiveRegion="polite" style={sheet.error}>
          {photoError}
        </Text>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  details: { gap: SPACE.m },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  error: { ...TYPE.body, color: COLORS.danger },
});
