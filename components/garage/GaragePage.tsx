import type { ReactNode } from 'react';
import { ScrollView, View } from 'react-native';

import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { useGarageStore } from '@/lib/garage/garageStore';

import { garageStyles } from './garageStyles';

/** A scrolling page of the garage; pulling it down reads the garage anew. */
export function GaragePage({ children }: { children: ReactNode }) {
  const pageEnd = usePageEnd();
  const loading = useGarageStore((state) => state.loading);
  const refresh = useGarageStore((state) => state.refresh);
  return (
    <View style={garageStyles.screen}>
      <ScrollView
        contentContainerStyle={[garageStyles.content, pageEnd]}
        refreshControl={<PullToRefresh refreshing={loading} onRefresh={() => void refresh()} />}
      >
        {children}
      </ScrollView>
    </View>
  );
}
