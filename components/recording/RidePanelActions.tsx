/*
 * Draws the row of controls for a running ride: pause or resume, invite, and finish. The owner of
 * the ride passes in its state and the callbacks; nothing is kept here. The first two controls
 * share one button layout, while finishing goes through `HoldButton`. The invite button is also
 * exported, so a panel can place it outside this row.
 */
import { StyleSheet, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { HoldButton } from './HoldButton';

export interface RideActions {
  /**
   * Turns the first button into "resume" and lights it up. `onPause` is called in both directions,
   * so the owner has to decide which one is meant.
   */
  paused: boolean;
  /** The ride is being finished. */
  busy: boolean;
  /** A pause or a resume is under way. */
  resuming?: boolean;
  onPause: () => void;
  /**
   * Without it the invite button is left out and the other two share the width.
   */
  onInvite?: () => void;
  /**
   * Handed to `HoldButton` as its completion callback, while the other two callbacks run on a
   * press.
   */
  onFinish: () => void;
}

interface PanelButtonProps {
  icon: IconName;
  text: string;
  label: string;
  disabled?: boolean;
  /** The one thing to do now. */
  lit?: boolean;
  /**
   * Lowers the minimum height from `TARGET.ride` to `TARGET.least` and shrinks the icon from 24 to
   * 20.
   */
  low?: boolean;
  onPress: () => void;
}

/** A large button with its word under the picture, so that three of them fit a phone's width. */
function PanelButton(props: PanelButtonProps) {
  const { icon, text, label, disabled = false, lit = false, low = false, onPress } = props;
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.button, low && sheet.low, lit && sheet.lit]}
    >
      <Icon name={icon} size={low ? 20 : 24} color={COLORS.text} />
      <FitText maxFontSizeMultiplier={1.2} style={sheet.text}>
        {text}
      </FitText>
    </Tap>
  );
}

export function InviteButton({
  disabled,
  low,
  onInvite,
}: {
  disabled?: boolean;
  low?: boolean;
  onInvite: () => void;
}) {
  return (
    <PanelButton
      icon="riders"
      text="Позвать"
      label="Позвать в заезд"
      disabled={disabled}
      low={low}
      onPress={onInvite}
    />
  );
}

/** Pause, invite and finish, side by side; `low` where the window is. */
export function RidePanelActions({
  paused,
  busy,
  resuming,
  onPause,
  onInvite,
  onFinish,
  low = false,
}: RideActions & { low?: boolean }) {
  // Either state locks the whole row, so a ride can't be finished in the middle of a resume or
  // paused while it is being saved.
  const disabled = busy || resuming;
  // Stays the accessible label even while the visible text says that the recording is starting, so
  // the button keeps its name for screen readers.
  const pauseLabel = paused ? 'Продолжить' : 'Пауза';
  return (
    <View style={sheet.row}>
      <PanelButton
        icon={paused ? 'play' : 'pause'}
        text={resuming ? 'Запускаем…' : pauseLabel}
        label={pauseLabel}
        disabled={disabled}
        lit={paused}
        low={low}
        onPress={onPause}
      />
      {onInvite ? <InviteButton disabled={disabled} low={low} onInvite={onInvite} /> : null}
      <HoldButton
        title="Завершить"
        pendingTitle={busy ? 'Сохраняем' : undefined}
        disabled={disabled}
        danger
        outlined
        compact
        fill
        style={low && sheet.lowFinish}
        onComplete={onFinish}
      />
    </View>
  );
}

/**
 * `low` and `lit` follow `button` in the style array and override its height and background.
 * `lowFinish` also removes the vertical padding, which could otherwise hold the finish button
 * above the height of its neighbours.
 */
const sheet = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACE.s },
  button: {
    flex: 1,
    minHeight: TARGET.ride,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    paddingHorizontal: SPACE.xs,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surfaceLight,
  },
  low: { minHeight: TARGET.least, gap: 0 },
  lowFinish: { minHeight: TARGET.least, paddingVertical: 0 },
  lit: { backgroundColor: COLORS.accent },
  text: { ...TYPE.strong, maxWidth: '100%' },
});
