import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import {
  type Motorcycle,
  motorcycleEngineLabel,
  motorcycleName,
} from '@/lib/motorcycles/motorcycle';

import { MotorcycleFields } from './MotorcycleFields';
import { useMotorcycleEditor, type MotorcycleEditorProps } from './useMotorcycleEditor';

/** One motorcycle of the rider, shown and changed in place. */
export function MotorcycleEditor(props: MotorcycleEditorProps) {
  const { onDiscard } = props;
  const editor = useMotorcycleEditor(props);
  const { saved, photo, busy } = editor;
  // The wrong field may be out of sight above the button.
  const hasErrors = Object.keys(editor.errors).length > 0;
  const message = hasErrors
    ? { text: 'Проверьте данные мотоцикла', isError: true }
    : editor.message;
  const feedback = message ? (
    <View accessibilityLiveRegion="polite" style={sheet.feedback}>
      <Icon
        name={message.isError ? 'alert' : 'check'}
        size={20}
        color={message.isError ? COLORS.danger : COLORS.success}
      />
      <Text style={[sheet.message, message.isError && sheet.error]}>{message.text}</Text>
    </View>
  ) : null;

  if (!editor.editing) {
    return (
      <Card>
        <Heading motorcycle={saved} withPhoto />
        {feedback}
        <Button
          title="Изменить"
          accessibilityLabel={`Изменить мотоцикл ${motorcycleName(saved)}`}
          icon="edit"
          kind="secondary"
          onPress={editor.edit}
        />
      </Card>
    );
  }
  return (
    <Card style={sheet.form}>
      <Heading motorcycle={saved} />
      <MotorcycleFields
        value={editor.form}
        errors={editor.errors}
        disabled={busy}
        onChange={editor.changeForm}
      />
      <SwitchRow
        title="Основной мотоцикл"
        detail="Показываем первым в профиле"
        value={editor.primary}
        disabled={busy}
        onChange={editor.setPrimary}
      />
      {photo ? (
        <Image
          source={photo}
          contentFit="cover"
          accessibilityLabel="Фото мотоцикла перед сохранением"
          style={sheet.photo}
        />
      ) : null}
      <View style={sheet.actions}>
        <Button
          title={photo ? 'Заменить фото' : 'Добавить фото'}
          icon="camera"
          kind="secondary"
          disabled={busy}
          style={sheet.action}
          onPress={() => void editor.addPhoto()}
        />
        {photo ? (
          <Button
            title="Убрать фото"
            icon="delete"
            kind="secondary"
            disabled={busy}
            style={sheet.action}
            onPress={editor.removePhoto}
          />
        ) : null}
      </View>
      {feedback}
      <Button
        title={busy ? 'Подождите…' : 'Сохранить мотоцикл'}
        busy={busy}
        onPress={() => void editor.save()}
      />
      {saved.brand ? (
        <Button
          title="Отменить изменения"
          kind="secondary"
          disabled={busy}
          onPress={editor.cancel}
        />
      ) : onDiscard ? (
        <Button title="Отменить добавление" kind="secondary" disabled={busy} onPress={onDiscard} />
      ) : null}
    </Card>
  );
}

function Heading({ motorcycle, withPhoto }: { motorcycle: Motorcycle; withPhoto?: boolean }) {
  const { brand, photo_url: photo } = motorcycle;
  return (
    <View style={sheet.heading}>
      {withPhoto && photo ? (
        <Image
          source={photo}
          contentFit="cover"
          accessibilityLabel="Фото мотоцикла"
          style={sheet.thumbnail}
        />
      ) : null}
      <View style={sheet.texts}>
        <Text accessibilityRole="header" style={TYPE.section}>
          {brand ? motorcycleName(motorcycle) : 'Новый мотоцикл'}
        </Text>
        {brand ? (
          <Text style={TYPE.caption}>
            {motorcycleEngineLabel(motorcycle)}
            {motorcycle.is_primary ? ' · Основной' : ''}
          </Text>
        ) : null}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  form: { gap: SPACE.l },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: SPACE.xs },
  thumbnail: {
    width: 64,
    height: 64,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.surfaceLight,
  },
  photo: {
    width: '100%',
    height: 190,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  action: { flexGrow: 1 },
  feedback: { flexDirection: 'row', gap: SPACE.s },
  message: { ...TYPE.body, flex: 1, color: COLORS.success },
  error: { color: COLORS.danger },
});
