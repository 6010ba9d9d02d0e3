/*
 * Explains to a rider why sending is closed and offers the buttons that lead out of it. The access
 * state decides whether the card appears, which sentence it carries and which steps are still to
 * be done. An error takes the place of the sentence and adds a retry through `onRefresh`.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ChatState } from '@/lib/safety/chatSafety';
import { canUseChat } from '@/lib/safety/useChatSafety';

interface ChatSafetyNoticeProps {
  state: ChatState | null;
  error?: string;
  loading?: boolean;
  onRefresh: () => void;
}

/**
 * The first obstacle that matches is the one named. With both the phone and the rules missing, the
 * sentence speaks of the phone, yet the card has a button for each.
 */
function reasonOf(state: ChatState | null): string {
  if (!state) return 'Проверяем доступ к общению…';
  if (state.suspended) {
    return 'Отправка сообщений ограничена модератором. Обратитесь в поддержку, если считаете это ошибкой.';
  }
  if (state.account_deletion_pending) {
    return 'Удаление аккаунта запрошено. Отправка новых сообщений недоступна.';
  }
  if (!state.enabled) return 'Отправка сообщений временно недоступна. Историю можно читать.';
  if (!state.phone_verified) {
    return 'Для отправки сообщений необходимо подтвердить номер телефона в своём аккаунте.';
  }
  // Reached by elimination, without reading `terms_accepted`. A new ground for refusal needs its
  // own branch above, or riders would be told to accept the rules.
  return 'Перед отправкой прочитайте и примите правила общения.';
}

/** Why the rider can't write, and the way out. Nothing is drawn for those who can. */
export function ChatSafetyNotice({
  state,
  error = '',
  loading = false,
  onRefresh,
}: ChatSafetyNoticeProps) {
  const router = useRouter();
  // Comes before `error` is looked at, so a failed refresh stays silent while the known state
  // still allows writing.
  if (canUseChat(state)) return null;
  return (
    <Card>
      <View style={sheet.line}>
        <Icon name={error ? 'alert' : 'shield'} size={20} color={COLORS.warning} />
        <View style={sheet.text}>
          {error ? <ErrorText text={error} /> : <Text style={TYPE.body}>{reasonOf(state)}</Text>}
        </View>
      </View>
      {state && !state.terms_accepted ? (
        <Button title="Правила общения" onPress={() => router.push('/messages/rules')} />
      ) : null}
      {state && !state.phone_verified ? (
        <Button title="Подтвердить телефон" onPress={() => router.push('/messages/verify-phone')} />
      ) : null}
      {error ? (
        <Button
          title={loading ? 'Проверяем…' : 'Проверить снова'}
          kind="secondary"
          busy={loading}
          onPress={onRefresh}
        />
      ) : null}
    </Card>
  );
}

const sheet = StyleSheet.create({
  line: { flexDirection: 'row', gap: SPACE.m },
  text: { flex: 1 },
});
