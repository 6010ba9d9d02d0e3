import { useEffect, useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import {
  deleteOfflinePack,
  downloadRegion,
  pauseDownload,
  resumeDownload,
  unsubscribeFromProgress,
} from '@/lib/offlineMaps/downloads';
import type { OfflinePackSummary } from '@/lib/offlineMaps/packs';
import { useOfflinePacks } from '@/lib/offlineMaps/useOfflinePacks';
import { showAlert } from '@/lib/platform/alerts';
import { randomUuid } from '@/lib/platform/crypto';

import { OfflineManagerUI } from './OfflineManagerUI';
import { OfflineRegionPicker, type OfflineRegionSelection } from './OfflineRegionPicker';
import type { RegionPreview } from './OfflineRegionPreview';

/** The regions of the map that this phone has for places without a network. */
export function OfflineMapsScreen() {
  const { refresh, reportError, clearError, ...list } = useOfflinePacks();
  const [picking, setPicking] = useState(false);
  const [viewed, setViewed] = useState<RegionPreview | null>(null);
  const [changed, setChanged] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();
  const [started] = useState(() => new Set<string>());
  useEffect(() => () => started.forEach(unsubscribeFromProgress), [started]);

  const download = async (region: OfflineRegionSelection) => {
    const name = `velq-${randomUuid()}`;
    started.add(name);
    await downloadRegion(
      name,
      region.bounds,
      region.minZoom,
      region.maxZoom,
      region.styleURL,
      () => {},
      () => reportError(name),
      region.label,
    );
    setPicking(false);
    void refresh();
  };
  const change = ({ name }: OfflinePackSummary, action: (name: string) => Promise<void>) =>
    void run(async () => {
      setChanged(name);
      try {
        await action(name);
      } catch {
        showAlert(
          'Действие не выполнено',
          'Не удалось изменить сохранённую карту. Повторите попытку.',
        );
      }
      await refresh();
    });
  const pause = async (name: string) => {
    await pauseDownload(name);
    clearError(name);
  };
  const resume = async (name: string) => {
    clearError(name);
    await resumeDownload(name);
  };
  const remove = async (name: string) => {
    await deleteOfflinePack(name);
    clearError(name);
  };
  const askToDelete = (pack: OfflinePackSummary) =>
    showAlert('Удалить область?', `Карта «${pack.label}» будет удалена с телефона.`, [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Удалить', style: 'destructive', onPress: () => change(pack, remove) },
    ]);

  if (picking || viewed) {
    const close = () => {
      setPicking(false);
      setViewed(null);
    };
    return <OfflineRegionPicker preview={viewed} onClose={close} onConfirm={download} />;
  }
  return (
    <OfflineManagerUI
      {...list}
      busy={busy ? changed : null}
      onDownloadRegion={() => setPicking(true)}
      onRefresh={() => void refresh()}
      onView={({ label, bounds, styleURL }) => setViewed(bounds && { label, bounds, styleURL })}
      onPause={(pack) => change(pack, pause)}
      onResume={(pack) => change(pack, resume)}
      onDelete={askToDelete}
    />
  );
}
