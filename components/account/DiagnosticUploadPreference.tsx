/*
 * Shows a switch for automatic diagnostic uploads and keeps it in step with the consent stored for
 * the signed-in account. The stored value is read when the switch mounts; a change is written
 * first and shown only once the write has succeeded. Turning the switch on also starts an upload
 * right away.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { SwitchRow } from '@/components/ui/SwitchRow';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { whileAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import {
  getDiagnosticUploadConsent,
  setDiagnosticUploadConsent,
  uploadDiagnosticsIfConsented,
} from '@/lib/diagnostics/upload';

/** The rider's consent to daily reports. Each account on the phone has its own. */
export function DiagnosticUploadPreference() {
  const identity = useSocialAuthIdentity();
  // The key remounts the switch when the account changes, so no value, busy flag or error text
  // carries over to the next one.
  return identity ? <Consent key={identity} ownerId={identity} /> : null;
}

function Consent({ ownerId }: { ownerId: string }) {
  const [enabled, setEnabled] = useState(false);
  // Starts busy because the real value is still being read: until then a press is ignored, and a
  // late read cannot overwrite a newer choice.
  const [busy, setBusy] = useState(true);
  const [error, setError] = useState('');

  useEffect(() => {
    let mounted = true;
    getDiagnosticUploadConsent(ownerId)
      .then((consent) => {
        if (mounted) setEnabled(consent);
      })
      .catch(() => {
        if (mounted) setError('Не удалось загрузить настройку.');
      })
      .finally(() => {
        if (mounted) setBusy(false);
      });
    return () => {
      mounted = false;
    };
  }, [ownerId]);

  const change = async (next: boolean) => {
    if (busy) return;
    // Taken before the first await, so that an answer arriving after an account change leaves the
    // state alone.
    const isCurrent = whileAccount(ownerId);
    setBusy(true);
    setError('');
    try {
      await setDiagnosticUploadConsent(ownerId, next);
      if (isCurrent()) {
        setEnabled(next);
        // Not awaited, and its failure is dropped: the consent is already stored, so a failed
        // upload must neither hold the switch busy nor appear as a failed save.
        if (next) void uploadDiagnosticsIfConsented(ownerId).catch(() => {});
      }
    } catch {
      if (isCurrent()) setError('Не удалось сохранить настройку. Попробуйте ещё раз.');
    }
    if (isCurrent()) setBusy(false);
  };

  return (
    <View style={sheet.preference}>
      <SwitchRow
        title="Автоматически отправлять диагностику"
        accessibilityLabel="Автоматическая диагностика"
        value={enabled}
        busy={busy}
        onChange={(next) => void change(next)}
      />
      <Text style={TYPE.caption}>
        По вашему согласию VELQ отправляет не чаще одного отчёта в сутки, привязанного к вашему
        аккаунту для ответа поддержки. В нём только версия, ОС/модель устройства, права и категории
        событий GPS без координат, номера телефона, сообщений и исходных текстов ошибок. Отчёты
        хранятся 30 дней и удаляются при ежедневной очистке, поэтому возможна задержка до суток;
        согласие можно отозвать здесь.
      </Text>
      <ErrorText text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  preference: { gap: SPACE.s },
});
