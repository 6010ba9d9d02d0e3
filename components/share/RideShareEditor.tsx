import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type Svg from 'react-native-svg';

import { MAP_CREDIT } from '@/components/map/mapCredit';
import type { MapViewRef } from '@/components/map/mapProps';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { Icon } from '@/components/ui/Icon';
import { KeyboardForm } from '@/components/ui/keyboard';
import { Notice } from '@/components/ui/Notice';
import { Tap } from '@/components/ui/Tap';
import { COLUMN, RADIUS, SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { whileAccount } from '@/lib/account/accountGuard';
import { COLORS } from '@/lib/config/palette';
import type { LocalSession } from '@/lib/db/localSession';
import type { RideSpeeds } from '@/lib/history/rideFigures';
import { useMapLayout } from '@/lib/map/mapLayout';
import type { ShareFormat, ShareTerrain } from '@/lib/share/shareCard';
import { shareCardLabels } from '@/lib/share/shareCardLabels';
import { shareRoute } from '@/lib/share/shareRoute';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { ShareDetails } from './ShareDetails';
import { SharePlaceSource } from './SharePlaceSource';
import { SharePreview } from './SharePreview';
import { useShareEditor } from './useShareEditor';

const FORMATS: readonly { key: ShareFormat; label: string }[] = [
  { key: 'story', label: 'История · 9:16' },
  { key: 'post', label: 'Пост · 4:5' },
];

export interface SharedRide {
  session: LocalSession;
  points: readonly TrackPoint[];
  /** The account that the ride is shown to. */
  ownerId: string;
  riderName: string;
  motorcycle?: string;
  speeds: RideSpeeds;
}

interface RideShareEditorProps extends SharedRide {
  onClose: () => void;
  /** False while the editor still slides out: nothing may be sent then. */
  isOpen?: () => boolean;
}

/** Makes a picture of a finished ride and hands it to the system's share sheet. */
export function RideShareEditor({
  session,
  points,
  ownerId,
  riderName,
  motorcycle,
  speeds,
  onClose,
  isOpen = () => true,
}: RideShareEditorProps) {
  const [isSameAccount] = useState(() => whileAccount(ownerId));
  const isCurrent = () => isOpen() && isSameAccount() && session.ownerId === ownerId;
  const insets = useSafeAreaInsets();
  const { landscape } = useMapLayout();
  const route = shareRoute(points);
  const map = useRef<MapViewRef>(null);
  const card = useRef<Svg>(null);
  const editor = useShareEditor({ map, card, hasRoute: route.available, isCurrent });
  const [place, setPlace] = useState('');
  const [terrain, setTerrain] = useState<ShareTerrain>('');
  /** What the rider typed stays, whatever the lookup finds. */
  const isPlaceTyped = useRef(false);
  const [isLookingUp, setLookingUp] = useState(route.available);

  const labels = shareCardLabels(session, riderName, { place, terrain, motorcycle, speeds });
  const isPreview = editor.snapshot !== null;

  const takePlace = (found: string) => {
    // While the card is being made, its texts stay as the rider saw them.
    if (!isPlaceTyped.current && !editor.isMakingCard) setPlace(found);
    setLookingUp(false);
  };

  const actions = (
    <>
      {isPreview ? (
        <Action title="Изменить карточку" disabled={editor.isBusy} onPress={editor.resetMap} />
      ) : null}
      <Button
        title={editor.isBusy ? 'Подготовка…' : isPreview ? 'Отправить' : 'Создать карточку'}
        icon={isPreview ? 'share' : undefined}
        busy={editor.isBusy}
        disabled={!route.available || !editor.isReady}
        onPress={isPreview ? editor.send : editor.makeCard}
        style={landscape ? undefined : sheet.main}
      />
    </>
  );

  const sides = {
    paddingLeft: insets.left + SCREEN_EDGE,
    paddingRight: insets.right + SCREEN_EDGE,
  };
  return (
    <View accessibilityViewIsModal style={[sheet.screen, { paddingTop: insets.top }]}>
      <View style={[sheet.header, sides]}>
        <Text accessibilityRole="header" style={sheet.title}>
          Поделиться заездом
        </Text>
        {landscape ? actions : null}
        <Tap accessibilityLabel="Закрыть карточку" onPress={onClose} style={sheet.close}>
          <Icon name="close" />
        </Tap>
      </View>

      <KeyboardForm
        style={sheet.body}
        contentContainerStyle={[
          sheet.content,
          sides,
          landscape && sheet.wide,
          { paddingBottom: landscape ? insets.bottom + SPACE.l : SPACE.l },
        ]}
      >
        <View style={sheet.column}>
          {isPreview ? null : (
            <View accessibilityRole="radiogroup" style={sheet.formats}>
              {FORMATS.map(({ key, label }) => (
                <Choice
                  key={key}
                  label={label}
                  selected={key === editor.format}
                  disabled={editor.isBusy}
                  onPress={() => editor.chooseFormat(key)}
                />
              ))}
            </View>
          )}
          {route.available ? (
            <>
              <SharePreview map={map} card={card} editor={editor} route={route} labels={labels} />
              <Text style={sheet.hint}>
                {isPreview
                  ? 'Так будет выглядеть изображение для отправки.'
                  : `Перемещайте и масштабируйте карту перед отправкой.\n${MAP_CREDIT}`}
              </Text>
              {isPreview ? null : (
                <View style={sheet.centered}>
                  <Action title="Весь маршрут" disabled={editor.isBusy} onPress={editor.resetMap} />
                </View>
              )}
            </>
          ) : (
            <Notice icon="route" text="Для карточки недостаточно GPS-данных заезда." />
          )}
        </View>

        <View style={[sheet.column, landscape && !isPreview && sheet.beside]}>
          {isPreview ? null : (
            <ShareDetails
              editor={editor}
              place={place}
              onPlace={(typed) => {
                isPlaceTyped.current = true;
                setPlace(typed);
              }}
              terrain={terrain}
              onTerrain={setTerrain}
              isLookingUp={isLookingUp}
              onLookUp={
                route.available
                  ? () => {
                      isPlaceTyped.current = false;
                      setLookingUp(true);
                    }
                  : undefined
              }
            />
          )}
          {editor.error ? (
            <View style={sheet.error}>
              <Text role="alert" accessibilityLiveRegion="polite" style={TYPE.body}>
                {editor.error}
              </Text>
              {isPreview ? null : (
                <Action
                  title="Повторить загрузку карты"
                  disabled={editor.isBusy}
                  onPress={editor.resetMap}
                />
              )}
            </View>
          ) : null}
          {editor.isBusy ? (
            <ActivityIndicator color={COLORS.accent} accessibilityLabel="Подготовка карточки" />
          ) : null}
        </View>
      </KeyboardForm>

      {landscape ? null : (
        <View style={[sheet.actions, sides, { paddingBottom: insets.bottom + SPACE.m }]}>
          {actions}
        </View>
      )}
      {isLookingUp && !isPreview ? (
        <SharePlaceSource points={points} isCurrent={isCurrent} onResult={takePlace} />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  header: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, paddingVertical: SPACE.s },
  title: { ...TYPE.section, flex: 1 },
  close: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flex: 1 },
  content: {
    ...COLUMN,
    gap: SPACE.l,
  },
  wide: { maxWidth: '100%', flexDirection: 'row', justifyContent: 'center', gap: SPACE.xl },
  column: { gap: SPACE.m },
  beside: { flex: 1 },
  formats: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: SPACE.s },
  centered: { alignItems: 'center' },
  hint: { ...TYPE.caption, textAlign: 'center' },
  error: {
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  actions: {
    flexDirection: 'row',
    // Below each other where large text needs the room.
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: SPACE.l,
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  main: { flexGrow: 1 },
});
