import type { ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SPACE } from '@/components/ui/tokens';
import { useGarageStore } from '@/lib/garage/garageStore';

import { garageStyles } from './garageStyles';

/** A scrolling page of the garage; pulling it down reads the garage anew. */
export function GaragePage({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  const loading = useGarageStore((state) => state.loading);
  const refresh = useGarageStore((state) => state.refresh);
  return (
    <View style={garageStyles.screen}>
      <ScrollView
        contentContainerStyle={[garageStyles.content, { paddingBottom: insets.bottom + SPACE.xl }]}
        refreshControl={<PullToRefresh refreshing={loading} onRefresh={() => void refresh()} />}
      >
        {children}
      </ScrollView>
    </View>
  );
}
