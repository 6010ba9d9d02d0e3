/*
 * Builds the settings page from two parts: sections that need an account, and update, review and
 * document links that are shown to everyone. The account part appears only when the signed-in
 * identity and the loaded profile agree, and it receives that identity as its account id. Most of
 * its rows just push another screen, while signing out is done in place.
 */
import { Stack, useRouter, type Href } from 'expo-router';
import { ScrollView, StyleSheet, Text } from 'react-native';

import { AppReviewSettings } from '@/components/appCare/AppReviewSettings';
import { AppUpdateSettings } from '@/components/appCare/AppUpdateSettings';
import { PhonePrivacySettings } from '@/components/social/PhonePrivacySettings';
import { styles } from '@/components/ui/accountStyles';
import { Card } from '@/components/ui/Card';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import { SPACE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { ownWords } from '@/lib/backend/failureText';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { showAlert } from '@/lib/platform/alerts';

import { DiagnosticShareButton } from './DiagnosticShareButton';
import { DiagnosticUploadPreference } from './DiagnosticUploadPreference';
import { PublicDocumentLinks } from './PublicDocumentLinks';

export function SettingsScreen() {
  const identity = useSocialAuthIdentity();
  // Selects the id alone, so changes to other profile fields do not redraw the page. During an
  // account switch it can differ from the identity for a while, and the account sections stay
  // hidden until the two match.
  const profileId = useAuthStore((state) => state.profile?.id);
  const pageEnd = usePageEnd();
  return (
    <ScrollView
      style={styles.screen}
      contentContainerStyle={[styles.content, sheet.sections, pageEnd]}
    >
      <Stack.Screen options={{ headerShown: true, title: 'Настройки' }} />
      {identity && identity === profileId ? (
        <AccountSettings accountId={identity} />
      ) : (
        <Text style={styles.detail}>Войдите в аккаунт, чтобы открыть настройки.</Text>
      )}
      <AppUpdateSettings />
      <AppReviewSettings />
      <PublicDocumentLinks />
    </ScrollView>
  );
}

function AccountSettings({ accountId }: { accountId: string }) {
  const router = useRouter();
  // Builds a row that opens another screen. The tone is left undefined except for deleting the
  // account, which is marked as dangerous.
  const row = (title: string, screen: Href, tone?: 'danger') => (
    <ListRow title={title} tone={tone} onPress={() => router.push(screen)} />
  );
  // The share button is keyed by account so that its state starts afresh for another one; the
  // upload preference takes no id because it reads the identity and sets such a key itself.
  return (
    <>
      <Section title="Приложение">
        <ListPanel>
          {row('Уведомления', '/settings/social')}
          {row('Офлайн-карты', '/settings/offline-maps')}
        </ListPanel>
      </Section>
      <Section title="Общение и приватность">
        <ListPanel>
          {row('Друзья и блокировки', '/settings/connections')}
          {row('Приватность активности', '/settings/activity-privacy')}
          {row('Правила общения', '/messages/rules')}
        </ListPanel>
      </Section>
      <PhonePrivacySettings />
      <Section title="Диагностика">
        <Card>
          <DiagnosticUploadPreference />
        </Card>
        <Card>
          <DiagnosticShareButton key={accountId} ownerId={accountId} />
        </Card>
      </Section>
      <Section title="Аккаунт">
        <ListPanel>
          <SignOutRow />
          {row('Удаление аккаунта', '/settings/delete-account', 'danger')}
        </ListPanel>
      </Section>
    </>
  );
}

/**
 * Kept apart from the row helper because it runs an action instead of opening a screen: opens is
 * false, and the title changes to "Выходим…" while the action runs.
 */
function SignOutRow() {
  const { busy, run } = useOneAtATime();
  // Handles its own failure, since the press handler discards the promise. On an error the rider
  // gets an alert and this screen stays open for another try.
  const signOut = async () => {
    try {
      // From here on the account is gone, and this screen goes with it.
      await useAuthStore.getState().signOut();
    } catch (error) {
      showAlert('Выход недоступен', ownWords(error, 'Повторите попытку'));
    }
  };
  return (
    <ListRow
      title={busy ? 'Выходим…' : 'Выйти из аккаунта'}
      opens={false}
      onPress={() => void run(signOut)}
    />
  );
}

const sheet = StyleSheet.create({
  sections: { gap: SPACE.xl },
});
