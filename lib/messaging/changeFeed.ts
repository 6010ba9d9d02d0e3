import { supabase } from '@/lib/backend/client';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';

/*
 * News from the server that something has changed. It only says "look": changes that came while the
 * connection was down are not told later, so whoever listens also asks by itself from time to time.
 */

export type FeedStatus = 'connecting' | 'live' | 'offline';

export interface WatchedTable {
  table: string;
  filter?: string;
}

interface Feed {
  name: string;
  tables: readonly WatchedTable[];
  /** Once false, the feed is over. */
  isCurrent(): boolean;
  onChange(): void;
  onStatus?(status: FeedStatus): void;
}

const REOPEN_MS = 5000;

type Channel = ReturnType<typeof supabase.channel>;

let reconnected: Promise<unknown> = Promise.resolve();
let wasAway = false;
// A connection from before the phone slept looks open and brings nothing any more.
subscribeAppActivity((activity) => {
  if (activity === 'background') wasAway = true;
  if (activity !== 'active' || !wasAway) return;
  wasAway = false;
  reconnected = Promise.resolve(supabase.realtime.disconnect()).catch(() => {});
});

function openChannel({ name, tables, onChange }: Feed): Channel {
  const channel = supabase.channel(name);
  for (const { table, filter } of tables) {
    // Deletions would be told to everybody; what riders delete is an update.
    for (const event of ['INSERT', 'UPDATE'] as const) {
      const wish = { schema: 'public', table, ...(filter && { filter }) };
      // The types know each event by itself only.
      channel.on('postgres_changes', { event: event as 'INSERT', ...wish }, onChange);
    }
  }
  return channel;
}

/** Listens while the app is in front, and again after each return. Answers how to end it. */
export function followChanges(feed: Feed): () => void {
  const { isCurrent, onStatus } = feed;
  let stopped = false;
  let turn = 0;
  let open: Channel | null = null;
  let closed: Promise<unknown> = Promise.resolve();
  let cancelReopening = () => {};

  function close(): void {
    turn += 1;
    cancelReopening();
    if (open) closed = supabase.removeChannel(open).catch(() => {});
    open = null;
  }

  async function connect(): Promise<void> {
    close();
    if (stopped || !isCurrent() || getAppActivity() !== 'active') return;
    const own = turn;
    const isLatest = () => own === turn && isCurrent();
    const changed = () => {
      if (isLatest()) feed.onChange();
    };
    onStatus?.('connecting');
    try {
      // One name has one channel at a time, and a channel without the rider's token hears nothing.
      await Promise.all([closed, reconnected]);
      await supabase.realtime.setAuth();
      if (!isLatest()) return;
      open = openChannel({ ...feed, onChange: changed });
      open.on('system', {}, ({ extension, status }: { extension?: string; status?: string }) => {
        if (!isLatest() || extension !== 'postgres_changes') return;
        onStatus?.(status === 'ok' ? 'live' : 'offline');
        if (status === 'ok') changed();
      });
      open.subscribe((status) => {
        if (!isLatest()) return;
        if (status === 'SUBSCRIBED') return changed();
        onStatus?.('offline');
        // After all other failures the client joins again by itself.
        if (status === 'CLOSED') cancelReopening = after(REOPEN_MS, () => void connect());
      });
    } catch {
      if (isLatest()) onStatus?.('offline');
    }
  }

  const unsubscribe = subscribeAppActivity((activity) => {
    if (activity === 'active') return void connect();
    close();
    onStatus?.('offline');
  });
  void connect();
  return () => {
    stopped = true;
    unsubscribe();
    close();
  };
}
