/*
 * Lets the signed-in rider choose who sees each section of their activity. The screen shows the
 * form only with an account; the form loads the current choices through useRiderResource and sends
 * each change through the same hook's run, so loading and saving share one busy state and one
 * error. There is no save button: a press on another audience is sent at once.
 */
import { Stack } from 'expo-router';
import { useCallback } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { Action } from '@/components/ui/Action';
import { Card } from '@/components/ui/Card';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon, type IconName } from '@/components/ui/Icon';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import {
  getRiderPrivacy,
  setRiderPrivacy,
  type Audience,
  type PrivacySection,
} from '@/lib/social/riderActivity';
import { useRiderResource } from '@/lib/social/useRiderResource';

/**
 * Each key is used twice: to read the current audience from the loaded choices and to name the
 * section when saving. The skeleton's count of three is written separately and has to follow the
 * length of this list.
 */
const SECTIONS: readonly { key: PrivacySection; title: string; text: string }[] = [
  {
    key: 'activity',
    title: 'Статистика активности',
    text: 'Количество заездов, километры, часы и график.',
  },
  {
    key: 'rides',
    title: 'Последние поездки',
    text: 'Дата, территория, дистанция и длительность.',
  },
  {
    key: 'plans',
    title: 'Предстоящие события',
    text: 'Участие и организация выездов и гонок в моём профиле.',
  },
];

/**
 * Pairs of the stored value and its caption, in the order of the buttons. Each section offers all
 * three, and the caption is also joined to the section's title for screen readers, as in
 * "Последние поездки: Друзья".
 */
const AUDIENCES: readonly [Audience, string][] = [
  ['everyone', 'Все райдеры'],
  ['friends', 'Друзья'],
  ['only', 'Только я'],
];

export function ActivityPrivacyScreen() {
  // Also serves as the form's key: when another account signs in, the form is mounted anew and
  // keeps no state of the previous one.
  const identity = useSocialAuthIdentity();
  const pageEnd = usePageEnd();
  return (
    <ScrollView style={styles.screen} contentContainerStyle={[styles.content, pageEnd]}>
      <Stack.Screen options={{ headerShown: true, title: 'Приватность активности' }} />
      {identity ? (
        <PrivacyForm key={identity} owner={identity} />
      ) : (
        <Text style={TYPE.body}>Войдите в аккаунт, чтобы открыть настройки.</Text>
      )}
    </ScrollView>
  );
}

/**
 * Needs a signed-in account as owner. The error card and the choices don't exclude each other:
 * choices that are already loaded stay visible below a failure, while the skeleton appears only
 * when there are none yet.
 */
function PrivacyForm({ owner }: { owner: string }) {
  // Stays the same function until the owner changes, so renders alone don't hand the hook a new
  // loader. The signal is passed on so that the request can be cancelled.
  const load = useCallback((signal: AbortSignal) => getRiderPrivacy(owner, { signal }), [owner]);
  const { data: choices, loading, error, run } = useRiderResource(owner, load);
  // The second callback drops its first argument and returns the other as it is, so nothing is
  // merged on this side. A change names one section only; the other two are not sent.
  const save = (section: PrivacySection, audience: Audience) =>
    run(
      () => setRiderPrivacy(owner, section, audience),
      (_, saved) => saved,
    );
  return (
    <>
      <View style={sheet.head}>
        <Text accessibilityRole="header" style={TYPE.section}>
          Кто видит мою активность
        </Text>
        {loading ? (
          <ActivityIndicator
            accessibilityLabel="Обновление настроек приватности"
            color={COLORS.accent}
          />
        ) : null}
      </View>
      <Text style={sheet.text}>
        Настройте доступ к каждому разделу. Имя, анкета и мотоциклы останутся в профиле.
      </Text>
      {error ? (
        <Card>
          <ErrorText text="Не удалось загрузить или сохранить настройки. Проверьте состояние перед повторным изменением." />
          <Action title="Загрузить настройки заново" onPress={() => void run()} />
        </Card>
      ) : null}
      {loading && !choices ? <SkeletonCards count={3} height={122} /> : null}
      {choices
        ? SECTIONS.map(({ key, title, text }) => (
            <View key={key} style={sheet.section}>
              <View>
                <Text style={TYPE.title}>{title}</Text>
                <Text style={TYPE.caption}>{text}</Text>
              </View>
              <View accessibilityRole="radiogroup" style={sheet.choices}>
                {AUDIENCES.map(([audience, label]) => (
                  <Choice
                    key={audience}
                    label={label}
                    accessibilityLabel={`${title}: ${label}`}
                    selected={choices[key] === audience}
                    disabled={loading}
                    onPress={() => {
                      // Pressing the selected choice sends nothing. With rides set to "friends", a
                      // press on "friends" ends here, while one on "only" calls save("rides",
                      // "only"). The buttons are disabled while loading, so a second change waits
                      // until the first has finished.
                      if (choices[key] !== audience) void save(key, audience);
                    }}
                  />
                ))}
              </View>
            </View>
          ))
        : null}
      <Remark
        icon="route"
        title="Точные маршруты скрыты"
        text="Другим райдерам доступна только сводка поездки. GPS-трек и точка старта не публикуются."
      />
      <Remark
        icon="lock"
        title="Закрытые события остаются закрытыми"
        text="В профиле видны только события, к которым у посетителя уже есть доступ. Эта настройка не отменяет публичную отметку «Поеду» в самом событии."
      />
      <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
        {choices && !loading
          ? 'Настройки сохранены. Изменения учитываются при следующей загрузке профиля.'
          : ''}
      </Text>
    </>
  );
}

/**
 * A fixed note below the settings, with nothing to press: it tells what stays hidden whatever the
 * rider chooses above.
 */
function Remark({ icon, title, text }: { icon: IconName; title: string; text: string }) {
  return (
    <View style={sheet.remark}>
      <Icon name={icon} color={COLORS.textSecondary} />
      <View style={sheet.remarkTexts}>
        <Text style={TYPE.strong}>{title}</Text>
        <Text style={TYPE.caption}>{text}</Text>
      </View>
    </View>
  );
}

/**
 * The choices wrap onto further rows when their captions don't fit side by side. In a remark the
 * texts take the width left by the icon, so long ones break into lines instead of running past the
 * edge.
 */
const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  text: { ...TYPE.body, color: COLORS.textSecondary },
  section: { gap: SPACE.m, paddingVertical: SPACE.s },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  remark: { flexDirection: 'row', gap: SPACE.m, paddingVertical: SPACE.s },
  remarkTexts: { flex: 1, gap: 2 },
});
