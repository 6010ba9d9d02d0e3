import { useState } from 'react';
import { ActivityIndicator, View } from 'react-native';

import { backOr } from '@/components/header/safeBack';
import { useLeadOn } from '@/components/header/useLeadOn';
import { styles } from '@/components/ui/accountStyles';
import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { Notice } from '@/components/ui/Notice';
import { EmptyState } from '@/components/ui/StateMessage';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { captureAccount } from '@/lib/account/accountGuard';
import { useAuthStore } from '@/lib/signIn/authStore';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { blankMotorcycle } from '@/lib/motorcycles/blankMotorcycle';
import { type Motorcycle, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { useWritten } from '@/lib/writing/useEditor';

import { GarageButton } from './GarageButton';
import { MotorcycleEditor } from './MotorcycleEditor';

const NOT_LISTED = 'Мотоцикл сохранён. Не удалось обновить гараж — повторите загрузку списка.';

export function AddMotorcycleScreen() {
  const identity = useSocialAuthIdentity();
  const profileId = useAuthStore((state) => state.profile?.id);
  return (
    <View style={styles.screen}>
      {identity && identity === profileId ? (
        <NewMotorcycle key={identity} owner={identity} />
      ) : (
        <EmptyState icon="motorcycle" title="Войдите в свой аккаунт, чтобы добавить мотоцикл." />
      )}
    </View>
  );
}

function newRecord(owner: string): Motorcycle {
  const { motorcycles } = useAuthStore.getState();
  return blankMotorcycle(owner, ownMotorcycles(motorcycles, owner).length === 0);
}

/** The record keeps its id through failures, so that saving again adds no second motorcycle. */
function NewMotorcycle({ owner }: { owner: string }) {
  const pageEnd = usePageEnd();
  const [motorcycle] = useWritten('new motorcycle', () => newRecord(owner));
  const [isMissing, setIsMissing] = useState(false);
  const { busy: isRefreshing, run } = useOneAtATime();
  const leadOn = useLeadOn();

  const close = () => backOr('/garage');

  const refreshAndClose = async () => {
    setIsMissing(false);
    const account = captureAccount(owner);
    await useAuthStore
      .getState()
      .fetchMotorcycles()
      .catch(() => {});
    if (!account.isCurrent()) return;
    // A failed read leaves the old list.
    const isListed = useAuthStore
      .getState()
      .motorcycles.some(({ id, profile_id }) => id === motorcycle.id && profile_id === owner);
    setIsMissing(!isListed);
    if (isListed) leadOn(close);
  };

  return (
    <>
      <KeyboardForm contentContainerStyle={[styles.content, pageEnd]}>
        <MotorcycleEditor
          initial={motorcycle}
          owner={owner}
          onSaved={() => void run(refreshAndClose)}
          onDiscard={() => leadOn(close)}
        />
        {isRefreshing ? <ActivityIndicator color={COLORS.accent} /> : null}
        {isMissing ? (
          <>
            <Notice icon="alert" tone="warning" text={NOT_LISTED} />
            <GarageButton
              title="Обновить гараж"
              icon="refresh"
              onPress={() => void run(refreshAndClose)}
            />
          </>
        ) : null}
      </KeyboardForm>
      <KeyboardDoneBar />
    </>
  );
}
