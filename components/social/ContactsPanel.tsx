/*
 * Explains the check of the phone book, reports how it stands and offers the next step. Everything
 * shown comes from the riders store: `statusText` reduces its state to one sentence, while the
 * buttons start a sync, open the phone's settings or change which contacts may be read. The panel
 * keeps no state of its own, so progress and results appear as the store changes.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { openAppSettings } from '@/lib/platform/links';
import type { ContactsState } from '@/lib/social/contactSync';
import { manageContactAccess } from '@/lib/social/phoneBook';
import { useRidersStore } from '@/lib/social/ridersStore';

/** The first thing that matters about the check of the phone book. */
function statusText(state: ContactsState): string {
  // The checks below run from the most pressing to the least, and the first match wins. Moving one
  // changes what is reported when several hold at once.
  const { contactAccess, contactsStatus, contactsCheckedAt } = state;
  // An error of the last sync goes before the status; the status counts only if that error is null
  // or undefined.
  const problem = state.contactsSyncError ?? contactsStatus;
  // A running check hides the outcome of the one before it, so an old failure is not shown beside
  // a spinner.
  if (state.contactsSyncing) return 'Проверяем контакты…';
  if (contactAccess === 'denied') {
    return 'Доступ к контактам выключен. Разрешите его в настройках телефона.';
  }
  // Kept apart from the general failure below, as the advice differs: here it is to wait, there to
  // look at the connection.
  if (problem === 'rate_limited') {
    return 'Проверка временно ограничена. Найденные знакомые сохранены; повторите позже.';
  }
  if (problem === 'offline' || problem === 'error') {
    return 'Не удалось завершить проверку. Проверьте интернет и повторите.';
  }
  // Catches every access value other than the two that allow reading, such as one from before the
  // question was asked.
  if (contactAccess !== 'granted' && contactAccess !== 'limited') {
    return 'Разрешите доступ, чтобы найти знакомых в VELQ.';
  }
  if (contactsStatus === 'empty') return 'В доступных контактах нет телефонных номеров.';
  if (contactsStatus === 'no_matches') {
    return 'Совпадений пока нет. У знакомого должен быть тот же номер в VELQ и разрешён поиск по телефону.';
  }
  // Compared with null because `new Date(null)` is the start of 1970 and would print a time at
  // which nothing was checked.
  if (contactsCheckedAt === null) return 'Найденные знакомые появятся здесь.';
  const time = new Date(contactsCheckedAt).toLocaleTimeString('ru-RU');
  return `Найдено знакомых: ${state.contacts.length} · проверено в ${time}`;
}

/** What the app does with the phone book, how far it is, and the one next step. */
export function ContactsPanel() {
  const state = useRidersStore();
  const { contactAccess, contactsSyncing, syncContacts } = state;
  // Once access is denied, the main button leads to the settings instead of starting a sync, and
  // its title changes with it.
  const isDenied = contactAccess === 'denied';
  // The rejection ends in an alert here, which is why the press handler can drop the promise with
  // `void`.
  const openSettings = () =>
    openAppSettings().catch(() =>
      showAlert('Настройки недоступны', 'Откройте настройки приложения на телефоне.'),
    );
  // The sync waits until the access dialog has finished, so it reads the new selection. One
  // `catch` serves both steps: a failed sync raises the same alert as a failed dialog.
  const changeAccess = () =>
    manageContactAccess()
      .then(() => syncContacts(false, true))
      .catch(() =>
        showAlert('Контакты недоступны', 'Изменить доступ можно в настройках телефона.'),
      );
  return (
    <Card>
      <View style={sheet.explanation}>
        <Icon name="contacts" color={COLORS.accent} />
        <Text style={[TYPE.body, sheet.text]}>
          Найдём людей из телефонной книги. Имена контактов останутся на телефоне.
        </Text>
      </View>
      <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
        {statusText(state)}
      </Text>
      <Button
        title={isDenied ? 'Открыть настройки' : 'Проверить контакты'}
        kind={state.contacts.length > 0 ? 'secondary' : 'primary'}
        busy={contactsSyncing || state.contactsStatus === 'loading'}
        onPress={() => void (isDenied ? openSettings() : syncContacts(true, true))}
      />
      {contactAccess === 'limited' ? (
        <>
          <Text style={TYPE.caption}>Доступна только выбранная часть контактов.</Text>
          <Button
            title="Изменить доступ"
            kind="secondary"
            busy={contactsSyncing}
            onPress={() => void changeAccess()}
          />
        </>
      ) : null}
      {state.contactsTruncated ? (
        <Text style={TYPE.caption}>Проверяются первые 2000 номеров.</Text>
      ) : null}
    </Card>
  );
}

const sheet = StyleSheet.create({
  explanation: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  text: { flex: 1 },
});
