/*
 * Lists links to the public documents and to support, and opens the pressed one outside this
 * component. If opening fails, an alert gives the rider another way to get there.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { PUBLIC_DOCUMENTS } from '@/lib/config/settings';
import { showAlert } from '@/lib/platform/alerts';
import { openUrl } from '@/lib/platform/links';

/**
 * Titles double as React keys, so no two entries may share one.
 */
const LINKS = [
  { title: 'Политика конфиденциальности', address: PUBLIC_DOCUMENTS.privacy },
  { title: 'Пользовательское соглашение', address: PUBLIC_DOCUMENTS.terms },
  { title: 'Поддержка', address: PUBLIC_DOCUMENTS.support },
];

/**
 * Catches its own failure because the press handler does not wait for it; a rejection would
 * otherwise go unhandled.
 */
async function openDocument(address: string): Promise<void> {
  try {
    await openUrl(address);
  } catch {
    // The text spells out the address and the support email, so the rider can still use them by
    // hand.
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
        <Tap
          key={title}
          accessibilityRole="link"
          accessibilityLabel={title}
          onPress={() => void openDocument(address)}
          style={sheet.link}
        >
          <Text style={sheet.text}>{title}</Text>
        </Tap>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  links: { alignItems: 'center' },
  link: { minHeight: TARGET.least, justifyContent: 'center', paddingHorizontal: SPACE.m },
  text: { ...TYPE.body, color: TYPE.caption.color, textDecorationLine: 'underline' },
});
