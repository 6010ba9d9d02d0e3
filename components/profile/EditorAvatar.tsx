import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Avatar } from '@/components/ui/Avatar';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface EditorAvatarProps {
  name: string;
  url: string | null;
  busy: boolean;
  notice: string;
  failed: boolean;
  onPick: () => void;
  onRemove: () => void;
}

export function EditorAvatar({
  name,
  url,
  busy,
  notice,
  failed,
  onPick,
  onRemove,
}: EditorAvatarProps) {
  return (
    <View style={sheet.block}>
      <View style={sheet.row}>
        <Avatar uri={url} name={name} size={96} initials={1} accessibilityLabel="Аватар" />
        <View style={sheet.texts}>
          <Text accessibilityRole="header" style={TYPE.section}>
            Ваш профиль
          </Text>
          <View style={sheet.actions}>
            <Action title="Выбрать аватар" disabled={busy} onPress={onPick} />
            {url ? <Action title="Убрать аватар" disabled={busy} onPress={onRemove} /> : null}
          </View>
        </View>
      </View>
      {notice ? (
        <Text accessibilityLiveRegion="polite" style={[TYPE.body, failed && sheet.failed]}>
          {notice}
        </Text>
      ) : null}
      <Text style={TYPE.caption}>Так вас увидят другие райдеры.</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.l },
  texts: { flex: 1 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACE.xl },
  failed: { color: COLORS.danger },
});
