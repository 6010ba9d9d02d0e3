import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Button } from './Button';
import { Icon, type IconName } from './Icon';
import { SPACE, TYPE } from './tokens';

interface EmptyStateProps {
  icon: IconName;
  /** What this place is for, in a few words. */
  title: string;
  text?: string;
  /** The one next step. */
  action?: { title: string; onPress: () => void; accessibilityLabel?: string };
  children?: ReactNode;
}

/** A list or screen that has nothing to show. */
export function EmptyState({ icon, title, text, action, children }: EmptyStateProps) {
  return (
    <View style={sheet.message}>
      <View style={sheet.badge}>
        <Icon name={icon} size={28} color={COLORS.textSecondary} />
      </View>
      <Text accessibilityRole="header" style={sheet.title}>
        {title}
      </Text>
      {text ? <Text style={sheet.text}>{text}</Text> : null}
      {action ? <Button {...action} style={sheet.action} /> : null}
      {children}
    </View>
  );
}

interface ErrorStateProps {
  title?: string;
  /** The reason in the rider's words, never a technical code. */
  text: string;
  onRetry?: () => void;
  /** Where the title alone doesn't say what is tried again. */
  retryLabel?: string;
  retrying?: boolean;
}

/** Something could not be loaded and there is nothing older to show instead. */
export function ErrorState({
  title = 'Не получилось загрузить',
  text,
  onRetry,
  retryLabel,
  retrying = false,
}: ErrorStateProps) {
  return (
    <View accessibilityLiveRegion="polite" style={sheet.message}>
      <View style={sheet.badge}>
        <Icon name="alert" size={28} color={COLORS.warning} />
      </View>
      <Text accessibilityRole="header" style={sheet.title}>
        {title}
      </Text>
      <Text style={sheet.text}>{text}</Text>
      {onRetry ? (
        <Button
          title="Повторить"
          accessibilityLabel={retryLabel}
          icon="refresh"
          kind="secondary"
          busy={retrying}
          onPress={onRetry}
          style={sheet.action}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  message: {
    alignItems: 'center',
    alignSelf: 'center',
    maxWidth: 420,
    paddingHorizontal: SPACE.xl,
    paddingVertical: SPACE.xxl,
    gap: SPACE.s,
  },
  badge: {
    width: 64,
    height: 64,
    borderRadius: 32,
    marginBottom: SPACE.s,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surface,
  },
  title: { ...TYPE.section, textAlign: 'center' },
  text: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
  action: { marginTop: SPACE.m, alignSelf: 'stretch' },
});
