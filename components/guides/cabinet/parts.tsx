/*
 * Holds the pieces that the cabinet views share: the props of a view, the card that says why a
 * guide is blocked, the heading with its add button and the link to another view. Nothing here
 * keeps state. `BlockCard` reads the cabinet and pushes a route by itself, while the button and
 * the link leave the press to their caller.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Cabinet } from '@/lib/guides/cabinet';

/**
 * `GuideCabinet` looks a view up in `VIEWS` by these names, so a new one needs an entry there.
 */
export type CabinetView = 'overview' | 'routes' | 'trips' | 'requests';

export interface CabinetProps {
  cabinet: Cabinet;
  /**
   * Gets the view to show next; `GuideCabinet` passes its own `onChoose` here.
   */
  onOpen: (view: CabinetView) => void;
}

/** Why the guide can't offer anything yet, and the way to change that. */
export function BlockCard({ cabinet: { profile, blockReason } }: Pick<CabinetProps, 'cabinet'>) {
  const router = useRouter();
  if (!blockReason) return null;
  // The missing profile is tested first, since there is no `state` to read without one. State
  // `changes` asks for corrections and any other state just offers to open the form; all three
  // titles lead to the same route.
  const title = !profile
    ? 'Заполнить анкету гида'
    : profile.state === 'changes'
      ? 'Исправить анкету'
      : 'Открыть анкету';
  return (
    <Card>
      <Text style={TYPE.body}>{blockReason}</Text>
      <Button title={title} onPress={() => router.push('/guides/manage/profile')} />
    </Card>
  );
}

interface AddActionProps {
  title: string;
  /** What is added, for screen readers. */
  label: string;
  disabled: boolean;
  onPress: () => void;
}

/** Adds one more of what stands below its heading. */
export function AddAction({ title, label, disabled, onPress }: AddActionProps) {
  return (
    <Button
      title={title}
      accessibilityLabel={label}
      icon="plus"
      kind="accent"
      disabled={disabled}
      onPress={onPress}
    />
  );
}

/** A heading with an `AddAction` beside it. */
export function AddHeading({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={sheet.heading}>
      <Text accessibilityRole="header" style={[TYPE.section, sheet.title]}>
        {title}
      </Text>
      {children}
    </View>
  );
}

/** Leads to another view of the cabinet. */
export function CabinetLink({ title, onPress }: { title: string; onPress: () => void }) {
  return (
    <Tap accessibilityLabel={title} onPress={onPress} style={sheet.link}>
      <Text style={sheet.linkText}>{title}</Text>
      <Icon name="chevron" size={20} color={COLORS.accent} />
    </Tap>
  );
}

/**
 * `flexWrap` lets the button drop below a long title, and `flexGrow` on the title pushes it to the
 * far edge while both fit in one row.
 */
const sheet = StyleSheet.create({
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.m },
  title: { flexGrow: 1 },
  link: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  linkText: { ...TYPE.strong, color: COLORS.accent },
});
