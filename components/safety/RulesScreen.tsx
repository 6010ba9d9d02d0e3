/*
 * Shows the rules of communication, the contacts of support and the button that records
 * acceptance. The access state names the version in force, and accepting works only when that is
 * the version this app carries. After a confirmed acceptance the button gives way to a link back
 * to the messages, and a moderator also finds the way to the queue here.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, Text } from 'react-native';

import { backOr } from '@/components/header/safeBack';
import { AccountGate } from '@/components/ui/AccountGate';
import { styles } from '@/components/ui/accountStyles';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Section } from '@/components/ui/Section';
import { TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { whileAccount } from '@/lib/account/accountGuard';
import { PUBLIC_DOCUMENTS } from '@/lib/config/settings';
import { openUrl } from '@/lib/platform/links';
import { acceptChatTerms } from '@/lib/safety/chatSafety';
import { CHAT_RULES_VERSION } from '@/lib/safety/communityRules';
import { useChatSafety } from '@/lib/safety/useChatSafety';

import { RulesText } from './RulesText';

const { email, support } = PUBLIC_DOCUMENTS;
/**
 * Both contacts are tested for shape once, when the module loads, and one that fails gets no row.
 * A question mark is barred because in a `mailto:` link it ends the recipient and begins the
 * header fields.
 */
const HAS_EMAIL = /^[^\s@?]+@[^\s@?]+\.[^\s@?]+$/.test(email);
const HAS_PAGE = /^https:\/\/\S+$/.test(support);

export function RulesScreen() {
  return (
    <AccountGate title="Правила общения">
      {(accountId) => <Rules key={accountId} owner={accountId} />}
    </AccountGate>
  );
}

function Rules({ owner }: { owner: string }) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  const safety = useChatSafety(owner);
  const { state } = safety;
  // Remembers the confirmed answer, so the screen changes at once without loading the access state
  // again.
  const [isAccepted, setIsAccepted] = useState(false);
  const [error, setError] = useState('');
  const { busy, run } = useOneAtATime();
  // Also false while the state is unknown, which keeps the button disabled until the check has
  // brought a version.
  const isInForce = state?.terms_version === CHAT_RULES_VERSION;

  const accept = () =>
    run(async () => {
      const isCurrent = whileAccount(owner);
      // Nobody may accept a version other than the one shown above the button. The wait for `run`
      // ends quietly here, as the screen has its own text for outdated rules.
      if (!isInForce || !isCurrent()) return;
      setError('');
      // A failed request becomes null and so shares a branch with an answer that lacks the
      // acceptance: both show the error and leave the button for another try.
      const answer = await acceptChatTerms(CHAT_RULES_VERSION).catch(() => null);
      // An answer for an account no longer in front is dropped.
      if (!isCurrent()) return;
      if (answer?.terms_accepted) setIsAccepted(true);
      else setError('Не удалось сохранить принятие правил. Проверьте сеть и повторите.');
    });
  // Catches its own failure, so the buttons can call it without waiting. The message shares the
  // slot of a failed acceptance and covers an access error.
  const open = (address: string) =>
    openUrl(address).catch(() =>
      setError('Не удалось открыть контакт поддержки на этом устройстве.'),
    );

  // The warning about outdated rules needs a loaded state, so it doesn't appear while the version
  // is merely unknown.
  return (
    <ScrollView style={styles.screen} contentContainerStyle={[styles.content, pageEnd]}>
      <RulesText />
      <Section title="Поддержка и безопасность">
        <Text style={TYPE.body}>
          Сообщите о нарушении через меню сообщения или профиля. Для непосредственной угрозы жизни —
          112. Не публикуйте чужие данные в открытых комментариях.
        </Text>
        {HAS_EMAIL ? <Action title={email} onPress={() => void open(`mailto:${email}`)} /> : null}
        {HAS_PAGE ? (
          <Action title="Связаться с поддержкой" onPress={() => void open(support)} />
        ) : null}
      </Section>
      <ErrorText urgent text={error || safety.error} />
      {isAccepted || state?.terms_accepted ? (
        <>
          <Text role="alert" style={TYPE.strong}>
            Правила приняты.
          </Text>
          <Button
            title="Вернуться к переписке"
            kind="secondary"
            onPress={() => backOr('/messages')}
          />
        </>
      ) : (
        <>
          {state && !isInForce ? (
            <ErrorText text="Правила обновились. Обновите приложение, чтобы прочитать действующую версию." />
          ) : null}
          <Button
            title={busy ? 'Сохраняем…' : 'Принимаю правила общения'}
            busy={busy}
            disabled={safety.loading || !isInForce}
            onPress={() => void accept()}
          />
          {safety.error ? (
            <Button
              title="Повторить проверку"
              kind="secondary"
              disabled={safety.loading}
              onPress={() => void safety.refresh()}
            />
          ) : null}
        </>
      )}
      {state?.is_moderator ? (
        <Button
          title="Очередь модерации"
          kind="secondary"
          icon="shield"
          onPress={() => router.push('/messages/moderation')}
        />
      ) : null}
    </ScrollView>
  );
}
