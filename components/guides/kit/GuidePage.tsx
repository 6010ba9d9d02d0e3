import { createContext, useRef, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { KeyboardForm, type KeyboardFormHandle } from '@/components/ui/keyboard';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** Brings a height of the page's content to its top. */
export const PageScroll = createContext<(y: number) => void>(() => {});

interface GuidePageProps {
  children: ReactNode;
  /** Runs when the page is pulled down. */
  refresh?: () => void;
  loading?: boolean;
}

/** The scrolling page of all guide screens; it makes room for the keyboard. */
export function GuidePage({ children, refresh, loading = false }: GuidePageProps) {
  const { bottom } = useSafeAreaInsets();
  const page = useRef<KeyboardFormHandle>(null);
  return (
    <KeyboardForm
      ref={page}
      style={sheet.page}
      contentContainerStyle={[sheet.content, { paddingBottom: bottom + SPACE.xxl }]}
      refreshControl={
        refresh ? <PullToRefresh refreshing={loading} onRefresh={refresh} /> : undefined
      }
    >
      <PageScroll value={(y) => page.current?.scrollTo(y)}>{children}</PageScroll>
    </KeyboardForm>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.l, paddingTop: SPACE.l },
});
