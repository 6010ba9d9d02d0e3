/*
 * Claims the databases once on mount and covers the page with a notice while the store holds a
 * problem. The promise of the claim is not used for drawing, and its rejection is swallowed; what
 * shows depends on `problem` alone. The one action offered reloads the page, which mounts this
 * again and repeats the claim.
 */
import { useEffect } from 'react';
import { Modal, StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import { claimDatabases, useDatabaseProblem } from '@/lib/platform/databaseAccess';
import { DATABASE_PROBLEM_TEXTS } from '@/lib/platform/databaseProblem';

import { Button } from './Button';
import { SPACE, TYPE } from './tokens';

/** Covers the app, which can't work without its databases. */
export function DatabaseNotice() {
  const problem = useDatabaseProblem((state) => state.problem);
  // Asked at once: a second page must not begin to work before it learns that it can't.
  useEffect(() => void claimDatabases().catch(() => undefined), []);
  // Stands after the effect, so the claim is made even when there is nothing to draw.
  if (!problem) return null;
  const title = problem === 'openElsewhere' ? 'VELQ уже открыт' : 'Не удалось открыть данные';
  return (
    <Modal aria-label={title} onRequestClose={() => undefined}>
      <View style={sheet.screen}>
        <Text style={sheet.title}>{title}</Text>
        <Text role="alert" style={sheet.text}>
          {DATABASE_PROBLEM_TEXTS[problem]}
        </Text>
        <Button title="Повторить" onPress={() => window.location.reload()} />
      </View>
    </Modal>
  );
}

const sheet = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.l,
    padding: SPACE.xl,
    backgroundColor: COLORS.background,
  },
  title: { ...TYPE.section, textAlign: 'center' },
  text: { ...TYPE.body, maxWidth: 420, textAlign: 'center' },
});
