/*
 * Shows one motorcycle either as a compact card or as an edit form, and switches between the two
 * in place. The state and the actions come from useMotorcycleEditor; the component reads `editing`
 * to pick the layout and hands the hook's values and callbacks to the controls. Typing goes
 * through changeForm into the draft, while the heading keeps showing the saved record. Both
 * layouts place the same feedback line, so a message is visible whether the form is open or
 * closed.
 */
import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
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

import { GarageButton } from './GarageButton';
import { MotorcycleFields } from './MotorcycleFields';
import { useMotorcycleEditor, type MotorcycleEditorProps } from './useMotorcycleEditor';

/** One motorcycle of the rider, shown and changed in place. */
export function MotorcycleEditor(props: MotorcycleEditorProps) {
  // The hook receives the same props, but the discard button below needs this callback directly.
  const { onDiscard } = props;
  const editor = useMotorcycleEditor(props);
  // `saved` is the record behind the heading and `editor.form` is the draft in the fields, so the
  // heading doesn't follow the typing. `photo` is the picture previewed in the form, separate from
  // the record's own photo_url.
  const { saved, photo, busy, message } = editor;
  // Built before the layouts split, so that each can put it in its own place. The polite live
  // region lets a screen reader finish what it is saying before it reads the message, and the icon
  // tells an error from a success without relying on colour.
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

  // Every hook has run by this point, so returning early doesn't change their order between
  // renders.
  if (!editor.editing) {
    return (
      <Card>
        <Heading motorcycle={saved} onEdit={editor.edit} />
        {feedback}
      </Card>
    );
  }
  // An empty `saved.brand` marks a motorcycle that is still being added. That decides the last
  // button: with a brand the rider can cancel the changes, without one the rider can discard the
  // addition, and if the parent gave no onDiscard there is no such button. `busy` locks the
  // fields, the switch, the photo buttons and that last button.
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
        <GarageButton
          title={photo ? 'Заменить фото' : 'Добавить фото'}
          icon="camera"
          secondary
          disabled={busy}
          style={sheet.action}
          onPress={() => void editor.addPhoto()}
        />
        {photo ? (
          <GarageButton
            title="Убрать фото"
            icon="delete"
            secondary
            disabled={busy}
            style={sheet.action}
            onPress={editor.removePhoto}
          />
        ) : null}
      </View>
      {feedback}
      <GarageButton
        title={busy ? 'Подождите…' : 'Сохранить мотоцикл'}
        busy={busy}
        onPress={editor.save}
      />
      {saved.brand ? (
        <GarageButton
          title="Отменить изменения"
          secondary
          disabled={busy}
          onPress={editor.cancel}
        />
      ) : onDiscard ? (
        <GarageButton title="Отменить добавление" secondary disabled={busy} onPress={onDiscard} />
      ) : null}
    </Card>
  );
}

/**
 * The presence of `onEdit` also tells the heading which of the two layouts it stands in.
 */
interface HeadingProps {
  motorcycle: Motorcycle;
  /** While it is only shown. */
  onEdit?: () => void;
}

/**
 * With `onEdit` it draws the thumbnail and the edit action; without it, inside the form, both are
 * left out because the form has its own larger preview. A record without a brand gets the title
 * for a new motorcycle and no engine caption.
 */
function Heading({ motorcycle, onEdit }: HeadingProps) {
  const { brand, photo_url: photo } = motorcycle;
  return (
    <View style={sheet.heading}>
      {onEdit && photo ? (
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
      {onEdit ? (
        <Action
          title="Изменить"
          accessibilityLabel={`Изменить мотоцикл ${motorcycleName(motorcycle)}`}
          onPress={onEdit}
        />
      ) : null}
    </View>
  );
}

/**
 * `error` has to follow `message` in the style array, since the later colour wins over the success
 * colour.
 */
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
