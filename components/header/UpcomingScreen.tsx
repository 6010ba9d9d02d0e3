import { ScrollView, StyleSheet, View } from 'react-native';

import { EmptyState } from '@/components/ui/StateMessage';
import { COLORS } from '@/lib/config/palette';

import { AppHeader } from './AppHeader';

interface UpcomingScreenProps {
  title: string;
  /** How the screen is headed; `none` where the navigation already draws a header. */
  head?: 'back' | 'tab' | 'none';
}

/** Stands where a screen of the app isn't built yet. */
export function UpcomingScreen({ title, head = 'back' }: UpcomingScreenProps) {
  return (
    <View style={sheet.screen}>
      {head === 'none' ? null : (
        <AppHeader title={title} showBack={head === 'back'} showProfile={head === 'tab'} />
      )}
      <ScrollView contentContainerStyle={sheet.content}>
        <EmptyState icon="construction" title={title} text="Раздел готовится" />
      </ScrollView>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { flexGrow: 1, justifyContent: 'center' },
});
