import { Pressable, StyleSheet, Text, View } from 'react-native';

import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { PUBLIC_DOCUMENTS } from '@/lib/config/settings';
import { showAlert } from '@/lib/platform/alerts';
import { openUrl } from '@/lib/platform/links';

const LINKS = [
  { title: 'Политика конфиденциальности', address: PUBLIC_DOCUMENTS.privacy },
  { title: 'Пользовательское соглашение', address: PUBLIC_DOCUMENTS.terms },
  { title: 'Поддержка', address: PUBLIC_DOCUMENTS.support },
];

async function openDocument(address: string): Promise<void> {
  try {
    await openUrl(address);
  } catch {
    showAlert(
      'Не удалось открыть страницу',
      `Откройте ${address} в браузере или напишите на ${PUBLIC_DOCUMENTS.email}.`,
    );
  }
}

export function PublicDocumentLinks() {
  return (
    <View style={sheet.links}>
      {LINKS.map(({ title, address }) => (
        <Pressable
          key={title}
          accessibilityRole="link"
          accessibilityLabel={title}
          onPress={() => void openDocument(address)}
          style={({ pressed }) => [sheet.link, pressed && { opacity: OPACITY.pressed }]}
        >
          <Text style={sheet.text}>{title}</Text>
        </Pressable>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  links: { alignItems: 'center' },
  link: { minHeight: TARGET.least, justifyContent: 'center', paddingHorizontal: SPACE.m },
  text: { ...TYPE.body, color: TYPE.caption.color, textDecorationLine: 'underline' },
});
