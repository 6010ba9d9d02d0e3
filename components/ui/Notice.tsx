/*
 * Shows a short message with an icon and, if wanted, one action beside it. `OfflineNote` is the
 * same notice with its words, icon and tone already chosen.
 */
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon, type IconName } from './Icon';
import { Tap } from './Tap';
import { RADIUS, SPACE, TARGET, TYPE } from './tokens';

interface NoticeProps {
  text: string;
  icon?: IconName;
  /**
   * Colours the icon only; the text looks the same in each tone.
   */
  tone?: 'plain' | 'warning' | 'danger';
  action?: { title: string; accessibilityLabel?: string; onPress: () => void };
}

/**
 * A tone added to `NoticeProps` needs its entry here, or the lookup in `Notice` doesn't compile.
 */
const COLOR = {
  plain: COLORS.textSecondary,
  warning: COLORS.warning,
  danger: COLORS.danger,
} as const;

/** A line above content that stays visible. */
export function Notice({ text, icon = 'info', tone = 'plain', action }: NoticeProps) {
  // A polite live region has Android's screen reader announce a changed text once it has finished
  // speaking.
  return (
    <View accessibilityLiveRegion="polite" style={sheet.notice}>
      <Icon name={icon} size={20} color={COLOR[tone]} />
      <Text style={sheet.text}>{text}</Text>
      {action ? (
        <Tap
          accessibilityLabel={action.accessibilityLabel}
          onPress={action.onPress}
          style={sheet.action}
        >
          <Text style={sheet.actionText}>{action.title}</Text>
        </Tap>
      ) : null}
    </View>
  );
}

/** What is shown comes from this device, since the network is gone. */
export function OfflineNote({ onRetry }: { onRetry?: () => void }) {
  // Without `onRetry` the action is `undefined`, and the notice is drawn without a button.
  return (
    <Notice
      icon="offline"
      tone="warning"
      text="Нет сети. Показаны сохранённые данные."
      action={onRetry && { title: 'Обновить', onPress: onRetry }}
    />
  );
}

/**
 * The text takes the room that is left, so a long one wraps and the action stays at the far edge.
 */
const sheet = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: TARGET.least,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  text: { ...TYPE.body, flex: 1 },
  action: { minHeight: TARGET.least, justifyContent: 'center' },
  actionText: { ...TYPE.strong, color: COLORS.accent },
});
