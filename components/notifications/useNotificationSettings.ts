import { useEffect, useRef, useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { useQuery } from '@/lib/backend/useQuery';
import { adoptNotificationDisciplines } from '@/lib/events/homeAreaStore';
import {
  getNotificationPreferences,
  saveNotificationPreferences,
  whenPreferencesSaved,
  type NotificationPreferences,
} from '@/lib/notifications/notificationPreferences';
import { registerPushToken } from '@/lib/notifications/pushRegistration';

const NOT_LOADED = 'Не удалось загрузить настройки. Проверьте подключение и повторите.';
const NOT_CONFIRMED =
  'Не удалось подтвердить сохранение. Загрузите настройки заново, чтобы проверить их состояние.';
const FEED_FOLLOWS_LATER = 'Подписка сохранена. Локальная подборка обновится после синхронизации.';
const NOT_REACHABLE =
  'Подписка сохранена. Для доставки проверьте разрешение телефона и подключение к сети.';
const NOT_CONNECTED = 'Подписка сохранена. Подключить телефон к уведомлениям пока не удалось.';

/** Answers a test for whether the body is still shown, for work that outlives it. */
function useIsShown(): () => boolean {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return () => isShown.current;
}

/** The switches of one account. After a failed save nobody knows them until they are read anew. */
export function useNotificationSettings(owner: string) {
  const [saveError, setSaveError] = useState<string | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const [loads, setLoads] = useState(0);
  const query = useQuery(
    `${owner} ${loads}`,
    async () => {
      await whenPreferencesSaved();
      return getNotificationPreferences(owner);
    },
    { once: true },
  );
  const preferences = query.data ?? null;
  const error = saveError ?? (query.error ? NOT_LOADED : null);
  const isShown = useIsShown();
  const { busy: saving, run } = useOneAtATime();

  const reload = () => {
    setSaveError(null);
    setNotice(null);
    setLoads(loads + 1);
  };

  async function save(patch: Partial<NotificationPreferences>): Promise<void> {
    const isAccount = whileAccount(owner);
    const isCurrent = () => isShown() && isAccount();
    const remark = (text: string) => {
      if (isCurrent()) setNotice(text);
    };
    setNotice(null);
    let saved: NotificationPreferences;
    try {
      saved = await saveNotificationPreferences(owner, patch);
    } catch {
      if (isCurrent()) setSaveError(NOT_CONFIRMED);
      return;
    }
    if (!isCurrent()) return;
    query.replace(saved);
    if (patch.disciplines) {
      await adoptNotificationDisciplines(owner, saved.disciplines).catch(() =>
        remark(FEED_FOLLOWS_LATER),
      );
    }
    // Whoever switches something on learns at once whether this phone can be reached.
    if (!isCurrent() || !Object.values(patch).includes(true)) return;
    try {
      const token = await registerPushToken(owner, { requestPermission: false });
      if (!token) remark(NOT_REACHABLE);
    } catch {
      remark(NOT_CONNECTED);
    }
  }

  /** Without pushes only they themselves can be changed. */
  const change = (patch: Partial<NotificationPreferences>) => {
    const isOpen = preferences && !error;
    if (!isOpen || !(preferences.push_enabled || 'push_enabled' in patch)) return;
    void run(() => save(patch));
  };

  return { preferences, error, notice, saving, reload, change };
}
