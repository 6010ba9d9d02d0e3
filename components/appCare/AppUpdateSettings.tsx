/*
 * Shows the installed version with the state of the update check, and offers the actions that fit
 * that state. The component reads everything from the update store's hook and sends each press to
 * the same store's commands, so it holds no state of its own. A ride being recorded comes from the
 * session store and blocks only the opening of an update, not the check.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { Section } from '@/components/ui/Section';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { appUpdates, useAppUpdates } from '@/lib/release/appUpdates';
import { CHANNEL_LABELS, channelsFor, type AppInstallation } from '@/lib/release/release';
import type { UpdateState, UpdateStatus } from '@/lib/release/updateController';
import { useSessionStore } from '@/lib/stores/sessionStore';

/**
 * The status left out has a text that depends on the release, so it is built separately. The type
 * demands a text here for each other status, and a new one won't compile without it.
 */
const STATUS_TEXTS: Readonly<Record<Exclude<UpdateStatus, 'available'>, string>> = {
  idle: 'Проверьте, доступна ли новая версия.',
  checking: 'Проверяем обновления…',
  current: 'У вас актуальная версия.',
  unpublished: 'В вашем канале пока нет опубликованного обновления.',
  error: 'Не удалось проверить обновления. Проверьте интернет и повторите.',
  unsupported: 'Проверка доступна в установленной версии VELQ для iOS или Android.',
  'select-channel': 'Выберите, откуда установлено приложение.',
};

function statusText({ status, release }: UpdateState): string {
  if (status !== 'available') return STATUS_TEXTS[status];
  return `Доступна версия ${release?.version} (${release?.build}).`;
}

/**
 * Without a channel the last part is dropped: version 1.0.0 with build 1 reads "Версия 1.0.0 (1)".
 * With one, its label follows after a dot.
 */
function installedText({ version, build, channel }: AppInstallation): string {
  const origin = channel ? ` · ${CHANNEL_LABELS[channel]}` : '';
  return `Версия ${version} (${build})${origin}`;
}

/** The installed version, and the way to a newer one. */
export function AppUpdateSettings() {
  const updates = useAppUpdates();
  const recording = useSessionStore((state) => state.isRecording);
  const { status, installation, manualChannel, opening, actionError } = updates;
  // A check and an opening lock the same controls, so a rider can't change the channel or start
  // the update again during either of them.
  const busy = status === 'checking' || opening;
  // Decides whether the update button exists at all. During a ride the button stays in sight but
  // disabled, with a caption that says when it can be used.
  const available = status === 'available';
  return (
    <Section title="Обновление приложения">
      <Card>
        <View style={sheet.texts}>
          {installation ? <Text style={TYPE.strong}>{installedText(installation)}</Text> : null}
          <Text accessibilityLiveRegion="polite" style={installation ? TYPE.caption : TYPE.body}>
            {statusText(updates)}
          </Text>
        </View>
        {manualChannel && installation ? (
          <View accessibilityRole="radiogroup" style={sheet.channels}>
            {channelsFor(installation.platform).map((channel) => {
              // Compared with the installation's channel, so the mark moves once the store holds
              // the new choice and not at the press itself. The tick goes into the visible label
              // alone; the accessibility label stays plain.
              const selected = channel === installation.channel;
              const label = CHANNEL_LABELS[channel];
              return (
                <Choice
                  key={channel}
                  label={selected ? `✓ ${label}` : label}
                  accessibilityLabel={label}
                  selected={selected}
                  disabled={busy}
                  onPress={() => void appUpdates.chooseChannel(channel)}
                />
              );
            })}
          </View>
        ) : null}
        <ErrorText text={actionError} />
        {recording && available ? (
          <Text style={TYPE.caption}>Обновить можно после завершения заезда.</Text>
        ) : null}
        {available ? (
          <Button
            title="Обновить"
            icon="download"
            disabled={recording || busy}
            onPress={() => void appUpdates.openUpdate()}
          />
        ) : null}
        <Button
          title={busy ? 'Проверяем…' : 'Проверить обновления'}
          kind="secondary"
          busy={busy}
          onPress={() => void appUpdates.check(true)}
        />
      </Card>
    </Section>
  );
}

const sheet = StyleSheet.create({
  texts: { gap: SPACE.xs },
  channels: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
});
