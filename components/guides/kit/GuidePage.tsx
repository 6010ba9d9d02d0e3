import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { KeyboardForm } from '@/components/ui/keyboard';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface GuidePageProps {
  children: ReactNode;
  /** Runs when the page is pulled down. */
  refresh?: () => void;
  loading?: boolean;
}

/** The scrolling page of all guide screens; it makes room for the keyboard. */
export function GuidePage({ children, refresh, loading = false }: GuidePageProps) {
  const { bottom } = useSafeAreaInsets();
  return (
    <KeyboardForm
      style={sheet.page}
      contentContainerStyle={[sheet.content, { paddingBottom: bottom + SPACE.xxl }]}
      refreshControl={
        refresh ? <PullToRefresh refreshing={loading} onRefresh={refresh} /> : undefined
      }
    >
      {children}
    </KeyboardForm>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.l, paddingTop: SPACE.l },
});
