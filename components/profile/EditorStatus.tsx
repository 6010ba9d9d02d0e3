import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { Icon } from '@/components/ui/Icon';
import { CONTENT_MAX_WIDTH, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ProfileEditorState } from '@/lib/profile/profileEditor';

interface EditorStatusProps {
  state: ProfileEditorState;
  onSave: () => void;
}

/** Always in sight under the form: whether what was typed has arrived. */
export function EditorStatus({ state, onSave }: EditorStatusProps) {
  const insets = useSafeAreaInsets();
  const isOnItsSide = useWindowDimensions().height < 480;
  const { saving, failed, restored, unsaved, draftNotice } = state;
  const color = failed ? COLORS.danger : saving ? COLORS.textSecondary : COLORS.success;
  const icon = failed ? 'alert' : saving || unsaved ? 'uploading' : 'uploaded';
  return (
    <View
      style={[
        sheet.bar,
        {
          paddingBottom: Math.max(insets.bottom, SPACE.m),
          paddingLeft: Math.max(insets.left, SCREEN_EDGE),
          paddingRight: Math.max(insets.right, SCREEN_EDGE),
        },
      ]}
    >
      <View style={[sheet.content, isOnItsSide && sheet.low]}>
        <View style={sheet.message}>
          <Icon name={icon} size={20} color={color} />
          <View style={sheet.texts}>
            <Text
              role={failed ? 'alert' : undefined}
              accessibilityLiveRegion="polite"
              style={[TYPE.body, { color }]}
            >
              {state.status || 'Изменения сохраняются автоматически'}
            </Text>
            {unsaved && draftNotice ? <Text style={TYPE.caption}>{draftNotice}</Text> : null}
          </View>
        </View>
        {failed || restored ? (
          <Button
            title={restored ? 'Сохранить восстановленные изменения' : 'Повторить сохранение'}
            onPress={onSave}
            style={isOnItsSide && sheet.beside}
          />
        ) : null}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  bar: {
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  content: {
    width: '100%',
    maxWidth: CONTENT_MAX_WIDTH - 2 * SCREEN_EDGE,
    alignSelf: 'center',
    gap: SPACE.m,
  },
  // There is little height to spare, but the whole width.
  low: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center' },
  message: { flexDirection: 'row', flexGrow: 1, flexShrink: 1, gap: SPACE.m },
  texts: { flex: 1 },
  beside: { maxWidth: '40%' },
});
