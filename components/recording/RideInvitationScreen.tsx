/*
 * Shows one invitation to a shared ride and lets the rider join, decline or try again after a
 * failure. The route gives the id, `useRideInvitation` loads the invitation and carries out the
 * answer, and this screen turns its state into text and buttons. Whether a recording already runs
 * changes the flow: with one, the rider simply joins it to the group; without one, they may first
 * pick a motorcycle, and joining also starts the recording. The picked id lives here and goes to
 * both the hook and the picker.
 */
import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useAccountState } from '@/lib/account/accountState';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { effectiveMotorcycle } from '@/lib/recording/rideMotorcycle';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { openActiveRide } from './openActiveRide';
import { OwnCall } from './OwnCall';
import { RideMotorcyclePicker } from './RideMotorcyclePicker';
import { SHARING_NOTE } from './sharingNote';
import { useRideInvitation } from './useRideInvitation';

/** Somebody calls this rider to ride along. */
export function RideInvitationScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const pageEnd = usePageEnd();
  const identity = useSocialAuthIdentity();
  // Selects the explanation, the title of the main button, the motorcycle row and the link back to
  // the recording, so these four change together when a recording starts or stops.
  const isRecording = useSessionStore((ride) => ride.isRecording);
  const motorcycles = useAccountState((state) => state.motorcycles);
  // Null until the rider picks something in the sheet. It is local state, so the pick is gone once
  // the screen unmounts.
  const [chosenId, setChosenId] = useState<string | null>(null);
  // Combines the rider's own motorcycles with the pick to find the one to show. The result may be
  // missing, and then the row offers to choose and the picker marks nothing.
  const motorcycle = effectiveMotorcycle(ownMotorcycles(motorcycles, identity), chosenId);
  // The hook gets the raw pick, which stays null without a choice, and not the motorcycle shown on
  // the row. `answer` gathers the remaining state and actions, so the markup reads them under one
  // name.
  const { invitation, error, busy, ...answer } = useRideInvitation(id, chosenId);

  // The loading, invitation and error blocks are independent, so a failed attempt leaves the
  // invitation on screen with the error under it. What the retry button does depends on how far
  // things got: with an invitation it repeats the request, without one it loads the invitation
  // again, and after declining it is not offered. An accepted invitation loses its decline button
  // but keeps the main one, so the rider can still connect. While `busy`, these buttons are
  // disabled, which keeps a second press from sending another answer.
  return (
    <View style={sheet.screen}>
      <AppHeader title="Приглашение в заезд" showBack />
      <ScrollView contentContainerStyle={[sheet.content, pageEnd]}>
        {answer.loading ? (
          <View accessible accessibilityLabel="Загружаем приглашение" style={sheet.block}>
            <Text style={TYPE.caption}>Загружаем приглашение…</Text>
            <SkeletonCards count={1} />
          </View>
        ) : null}
        {invitation ? (
          <>
            <View style={sheet.block}>
              <Text accessibilityRole="header" style={TYPE.screen}>
                {invitation.title}
              </Text>
              <Text
                style={TYPE.title}
              >{`${invitation.ownerName} приглашает кататься вместе.`}</Text>
            </View>
            <Text style={TYPE.body}>
              {isRecording
                ? 'Текущий трек и время сохранятся. Запись на паузе останется на паузе.'
                : 'Сначала начнётся запись на телефоне, затем подключится компания. При потере сети запись продолжится.'}
            </Text>
            {isRecording ? null : (
              <ListPanel>
                <ListRow
                  title={`Мотоцикл из гаража · ${motorcycle?.model ?? 'Выбрать'}`}
                  icon="motorcycle"
                  onPress={() => answer.setPickerOpen(true)}
                />
              </ListPanel>
            )}
            <Text style={TYPE.caption}>{SHARING_NOTE}</Text>
            <Button
              title={
                busy
                  ? 'Подключаем…'
                  : isRecording
                    ? 'Присоединиться'
                    : 'Начать заезд и присоединиться'
              }
              disabled={busy}
              onPress={answer.request}
            />
            {invitation.status === 'accepted' ? null : (
              <Button
                title="Отказаться"
                kind="secondary"
                disabled={busy}
                onPress={() => void answer.decline()}
              />
            )}
          </>
        ) : null}
        {error ? (
          <View style={sheet.block}>
            <ErrorText text={error} />
            <OwnCall onClose={answer.clearError} />
            {invitation && answer.hasDeclined ? null : (
              <Button
                title={invitation ? 'Повторить подключение' : 'Обновить приглашение'}
                kind="secondary"
                disabled={busy}
                onPress={invitation ? answer.request : answer.reload}
              />
            )}
          </View>
        ) : null}
        {isRecording ? <Action title="Вернуться к записи →" onPress={openActiveRide} /> : null}
      </ScrollView>
      <RideMotorcyclePicker
        visible={answer.isPickerOpen}
        selected={motorcycle?.id ?? null}
        onSelect={setChosenId}
        onClose={() => answer.setPickerOpen(false)}
      />
    </View>
  );
}

/**
 * Order matters in `content`: its own top padding replaces one that came with PAGE. `pageEnd`
 * follows it in the style array and so has the last word on the properties it sets.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.l, paddingTop: SPACE.l },
  block: { gap: SPACE.s },
});
