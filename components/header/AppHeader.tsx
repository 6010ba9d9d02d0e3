/*
 * Draws the header of a screen: a left side, a title and a right side. The left holds the back
 * arrow, else the profile, else nothing. The right holds the screen's own actions, else messages
 * and notifications. `sideWidths` reserves room for both sides before the title takes the rest.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { FitText } from '@/components/ui/FitText';
import type { IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { AppHeaderActions } from './AppHeaderActions';
import { HeaderButton } from './HeaderButton';
import { ProfileButton } from './ProfileButton';
import { safeBack } from './safeBack';

/** The header's row, without the inset above it. */
export const APP_HEADER_HEIGHT = 56;

/**
 * Needs `text` or `icon` to be visible: with neither, `ScreenAction` draws nothing. If both are
 * given, the word wins.
 */
interface HeaderAction {
  label: string;
  hint?: string;
  /** Shown as a word; otherwise the icon shows. */
  text?: string;
  icon?: IconName;
  /** What the icon stands for is on. */
  selected?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

interface AppHeaderProps {
  title: string;
  showBack?: boolean;
  /** Messages and notifications, where the screen has no action of its own. */
  showActions?: boolean;
  showProfile?: boolean;
  rightAction?: HeaderAction;
  /**
   * Drawn only beside a `rightAction`; on its own it doesn't appear.
   */
  secondaryAction?: { label: string; icon: IconName; onPress: () => void };
}

/** Both sides are equally wide, so that the title stays in the middle. */
function sideWidths(right?: HeaderAction, secondary?: object): [left: number, right: number] {
  // Two actions need 140 on the right. Matching that on the left would squeeze the title, so the
  // left keeps 44 and the title is aligned to its start.
  if (right && secondary) return [44, 140];
  if (right && !right.text) return [44, 44];
  // For a word, for messages with notifications, and for an empty right side: 92 + 92 leaves the
  // title centred.
  return [92, 92];
}

export function AppHeader({
  title,
  showBack = false,
  showActions = true,
  showProfile = false,
  rightAction,
  secondaryAction,
}: AppHeaderProps) {
  // The top inset is added above the row. At the sides the larger value counts: an inset of 0
  // gives 10, one of 44 gives 44.
  const insets = useSafeAreaInsets();
  const [leftWidth, rightWidth] = sideWidths(rightAction, secondaryAction);
  return (
    <View
      style={[
        sheet.header,
        {
          paddingTop: insets.top,
          paddingLeft: Math.max(10, insets.left),
          paddingRight: Math.max(10, insets.right),
        },
      ]}
    >
      <View style={[sheet.side, { width: leftWidth }]}>
        {showBack ? (
          <HeaderButton label="Назад" icon="back" onPress={safeBack} />
        ) : showProfile ? (
          <ProfileButton />
        ) : null}
      </View>
      <FitText
        accessibilityRole="header"
        maxFontSizeMultiplier={1.2}
        // A single word would be broken in two.
        numberOfLines={title.includes(' ') ? 2 : 1}
        style={[sheet.title, !!rightAction && !!secondaryAction && sheet.titleAtStart]}
      >
        {title}
      </FitText>
      <View style={[sheet.side, sheet.end, { width: rightWidth }]}>
        {rightAction ? (
          <>
            <ScreenAction {...rightAction} />
            {secondaryAction ? <HeaderButton {...secondaryAction} /> : null}
          </>
        ) : showActions ? (
          <AppHeaderActions />
        ) : null}
      </View>
    </View>
  );
}

/**
 * An icon goes to `HeaderButton` along with `selected`; a word gets its own tappable text, which
 * shrinks to stay on one line. `label` is what assistive technologies read in both cases.
 */
function ScreenAction({ text, icon, disabled = false, ...action }: HeaderAction) {
  const { label, hint, onPress } = action;
  if (!text) {
    return icon ? <HeaderButton {...action} icon={icon} disabled={disabled} /> : null;
  }
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint={hint}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.textAction, (pressed || disabled) && sheet.faint]}
    >
      <Text numberOfLines={1} adjustsFontSizeToFit style={sheet.actionText}>
        {text}
      </Text>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    backgroundColor: COLORS.background,
  },
  side: { minHeight: APP_HEADER_HEIGHT, flexDirection: 'row', alignItems: 'center' },
  end: { justifyContent: 'flex-end' },
  title: { ...TYPE.title, flex: 1, minWidth: 0, padding: SPACE.xs, textAlign: 'center' },
  titleAtStart: { textAlign: 'left' },
  textAction: { minHeight: 48, flexShrink: 1, justifyContent: 'center' },
  actionText: { ...TYPE.title, color: COLORS.accent },
  faint: { opacity: 0.5 },
});
