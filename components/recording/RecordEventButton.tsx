import { StyleSheet, Text, View } from 'react-native';

import { openTab } from '@/components/header/tabVisit';
import { openActiveRide } from '@/components/recording/openActiveRide';
import { Button } from '@/components/ui/Button';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { RecordingContext } from '@/lib/db/recordingContext';
import { useRecordingSelection } from '@/lib/recording/recordingSelection';
import { useSessionStore } from '@/lib/stores/sessionStore';

interface RecordEventButtonProps {
  /** What the ride will be for. */
  context: RecordingContext;
  /** A doubt that the rider should know of before the start. */
  notice?: string;
  label?: string;
}

/** From the page of an event or race to a ride that belongs to it. */
export function RecordEventButton({
  context,
  notice,
  label = 'Начать заезд',
}: RecordEventButtonProps) {
  const isRecording = useSessionStore((state) => state.isRecording);
  if (isRecording) {
    return <Button title="Вернуться к текущей записи" icon="route" onPress={openActiveRide} />;
  }
  const choose = () => {
    useRecordingSelection.getState().select(context);
    openTab('/(tabs)/go');
  };
  return (
    <View style={sheet.block}>
      <Button title={label} icon="play" onPress={choose} />
      {context.kind === 'race' ? (
        <Text style={sheet.hint}>Результат сохранится в вашей истории заездов.</Text>
      ) : null}
      {notice ? <Text style={[sheet.hint, { color: COLORS.warning }]}>{notice}</Text> : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.s },
  hint: { ...TYPE.caption, textAlign: 'center' },
});
