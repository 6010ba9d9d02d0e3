/*
 * Shows the verified phone of the signed-in account and a switch that decides whether the number
 * leads to its owner. The switch draws its value from a query bound to the account, and a saved
 * answer replaces the query's data instead of causing a second load. A failed save or a failed
 * jump to the system settings lands in one shared failure slot that carries its own way to try
 * again.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { Section } from '@/components/ui/Section';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useAccountState } from '@/lib/account/accountState';
import { useQuery } from '@/lib/backend/useQuery';
import { openAppSettings } from '@/lib/platform/links';
import { requestFailedOffline } from '@/lib/social/foundRider';
import { getPhoneDiscovery, setPhoneDiscovery } from '@/lib/social/phoneDiscovery';

/** Whether riders who know the number find its owner. Nothing at all without a verified phone. */
export function PhonePrivacySettings() {
  const { userId, phoneVerified, verifiedPhone } = useAccountState();
  // Both conditions must hold before PhoneDiscovery mounts, so its query never runs without an
  // account id.
  if (!userId || !phoneVerified) return null;
  // Keying by account remounts the inner component on an account change, so a failure text from
  // one account can't show under another.
  return <PhoneDiscovery key={userId} accountId={userId} phone={verifiedPhone ?? ''} />;
}

function PhoneDiscovery({ accountId, phone }: { accountId: string; phone: string }) {
  const setting = useQuery(accountId, (signal) => getPhoneDiscovery({ owner: accountId, signal }));
  const { busy, run } = useOneAtATime();
  const [failure, setFailure] = useState<{ text: string; repeat(): Promise<void> } | null>(null);
  // A failed action outranks a failed load. The load error counts only while there is no data, so
  // a failed reload leaves a known switch value on screen without a message.
  const error =
    failure?.text ??
    (setting.error && setting.data === undefined ? 'Не удалось загрузить настройку.' : '');

  /** The switch moves once the server has answered. */
  const save = async (discoverable: boolean) => {
    setFailure(null);
    try {
      // The query takes what the server returned, not the value asked for. On a throw this line is
      // skipped and the switch keeps its former position.
      setting.replace(await setPhoneDiscovery(discoverable, { owner: accountId }));
    } catch (reason) {
      setFailure({
        text: requestFailedOffline(reason)
          ? 'Нет соединения. Изменение не сохранено.'
          : 'Не удалось сохранить настройку. Попробуйте ещё раз.',
        // The repeat closes over the value that failed, so it sends the same choice again, and it
        // passes through run like the first press.
        repeat: () => run(() => save(discoverable)),
      });
    }
  };
  const retry = () => {
    setFailure(null);
    // Here failure is still the value of the current render, so clearing the state just above
    // doesn't lose the repeat. With no failed action the error came from the load, and reload runs
    // instead.
    void (failure?.repeat ?? setting.reload)();
  };
  const openSettings = (): Promise<void> =>
    openAppSettings().catch(() =>
      setFailure({
        text: 'Откройте настройки доступа к контактам в настройках телефона.',
        repeat: openSettings,
      }),
    );
  return (
    <Section title="Телефон и знакомые">
      <Card>
        <Text style={TYPE.body}>{phone.startsWith('+') ? phone : `+${phone}`} · подтверждён</Text>
        <SwitchRow
          title="Находить меня по номеру"
          value={setting.data ?? false}
          busy={setting.isLoading}
          disabled={busy || setting.data === undefined}
          onChange={(discoverable) => void run(() => save(discoverable))}
        />
        <Text style={TYPE.caption}>
          Ваш профиль могут найти те, у кого есть ваш номер. Сам номер в профиле не показывается.
          После отключения вы исчезнете из новых результатов; ранее загруженные списки обновятся в
          течение 10 минут.
        </Text>
        {error ? <Action title={`${error} Повторить`} onPress={retry} /> : null}
        <Action title="Доступ к контактам телефона" onPress={() => void openSettings()} />
      </Card>
    </Section>
  );
}
