/*
 * Shows the state of a sent command: progress or error through `Feedback`, and a card for checking
 * again while `onCheck` is given. A new failure also scrolls the page to this block, with the
 * function that `GuidePage` provides through `PageScroll`; without that provider the default does
 * nothing.
 */
import { useContext, useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';

import { Feedback } from './Feedback';
import { PageScroll } from './GuidePage';

interface OutcomeProps {
  busy: boolean;
  error: string;
  /** Grows with each one. */
  failures: number;
  /** Sends a command again whose answer is missing. */
  onCheck?: () => void;
  /**
   * Concerns only the button of the check card.
   */
  disabled: boolean;
}

/** What came of a command. Its button may be far below, so a failure comes into sight by itself. */
export function Outcome({ busy, error, failures, onCheck, disabled }: OutcomeProps) {
  const scrollTo = useContext(PageScroll);
  // In a ref, since a new position needs no render. It is measured from the parent, so the scroll
  // lands right when the block is a direct child of the page's content.
  const top = useRef(0);
  const reveal = useEffectEvent(() => scrollTo(Math.max(0, top.current - SPACE.l)));
  useEffect(() => {
    // Zero means that nothing has failed yet. The effect depends on the count rather than the
    // text, so the same error twice scrolls twice. Waiting a frame gives the layout time to take
    // in the error before `reveal` reads `top`.
    if (failures === 0) return undefined;
    const frame = requestAnimationFrame(() => reveal());
    return () => cancelAnimationFrame(frame);
  }, [failures]);
  return (
    <View
      onLayout={({ nativeEvent }) => {
        top.current = nativeEvent.layout.y;
      }}
      style={sheet.outcome}
    >
      <Feedback loading={busy} error={error} />
      {onCheck ? (
        <Card>
          <Text accessibilityRole="header" style={TYPE.title}>
            Проверяем результат отправки
          </Text>
          <Text style={TYPE.caption}>
            Ответ не получен. Проверьте результат, когда появится связь: повторная проверка не
            создаст вторую заявку или публикацию.
          </Text>
          <Button
            title="Проверить результат"
            icon="refresh"
            disabled={disabled}
            onPress={onCheck}
          />
        </Card>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({ outcome: { gap: SPACE.l } });
