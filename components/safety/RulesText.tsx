/*
 * Lays out the shared list of community rules under a heading and a version line, and ends with
 * what push notifications reveal.
 */
import { StyleSheet, Text, View } from 'react-native';

import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { COMMUNITY_RULES } from '@/lib/safety/communityRules';

/** The rules that riders accept before they write to each other. */
export function RulesText() {
  // The date is plain text that isn't derived from `CHAT_RULES_VERSION`, so a new version has to
  // change both. Each rule serves as its own key, which requires that no two are worded alike;
  // numbering starts at 1.
  return (
    <View style={sheet.rules}>
      <Text accessibilityRole="header" style={TYPE.section}>
        Общение в VELQ
      </Text>
      <Text style={TYPE.caption}>
        Версия от 6 сентября 2026 года. Эти правила относятся к личной переписке, чатам событий и
        комментариям.
      </Text>
      {COMMUNITY_RULES.map((rule, index) => (
        <Text key={rule} style={TYPE.body}>
          {index + 1}. {rule}
        </Text>
      ))}
      <Text style={sheet.note}>
        Push-уведомления показывают имя отправителя, текст сообщения или описание вложения. Эти
        сведения, токены устройств и служебные данные передаются сервисам доставки уведомлений.
        Содержимое может быть видно на заблокированном экране — показом предпросмотра управляют
        настройки телефона.
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  rules: { gap: SPACE.m },
  note: { ...TYPE.body, color: COLORS.textSecondary },
});
