/*
 * Shows a running recording with its length and the two ways to end it. The row has no clock or
 * recorder of its own: the parent supplies the seconds and acts on the buttons.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface RecordingRowProps {
  seconds: number;
  /**
   * The composer throws the recording away here, whereas `onStop` finishes it and keeps it.
   */
  onCancel: () => void;
  onStop: () => void;
}

/** Takes the place of the input while the rider speaks. */
export function RecordingRow({ seconds, onCancel, onStop }: RecordingRowProps) {
  return (
    <View style={sheet.row}>
      <Icon name="microphone" color={COLORS.danger} />
      <Text style={sheet.time}>Запись · {seconds} с</Text>
      <IconButton icon="close" label="Отменить запись" onPress={onCancel} />
      <IconButton
        icon="stop"
        label="Завершить и прослушать запись"
        onPress={onStop}
        style={sheet.stop}
      />
    </View>
  );
}

/**
 * The time takes the free width and so holds both buttons at the far edge.
 */
const sheet = StyleSheet.create({
  row: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  time: { ...TYPE.title, ...TABULAR, flex: 1 },
  stop: { borderRadius: TARGET.least / 2, backgroundColor: COLORS.accent },
});
