// Watches folders with all that is in them. Beginning to watch a large one takes a while in which nothing else runs, so
// that happens here.
import { type FSWatcher, watch } from 'node:fs';
import { parentPort } from 'node:worker_threads';

export interface WatchOrder {
  readonly id: number;
  /** Nothing ends the watch. */
  readonly folder?: string;
}

/** Without a name, something changed somewhere; `failed`: the watch has ended. */
export interface WatchNews {
  readonly id: number;
  readonly names: readonly string[];
  readonly failed?: true;
}

/** Many changes at once, such as a copied folder, come as one message. */
const gatherMs = 50;
const port = parentPort!;
const watchers = new Map<number, FSWatcher>();

function begin(id: number, folder: string): void {
  let names = new Set<string>();
  let _timer: NodeJS.Timeout | undefined;
  const tell = () => {
    _timer = undefined;
    port.postMessage({ id, names: [...names] } satisfies WatchNews);
    names = new Set();
  };
  const fail = () => {
    end(id);
    port.postMessage({ id, names: [], failed: true } satisfies WatchNews);
  };
  try {
    const watcher = watch(folder, { recursive: true }, (_, name) => {
      if (name) names.add(name);
      _timer ??= setTimeout(tell, gatherMs);
    });
    watcher.on('error', fail);
    watchers.set(id, watcher);
  } catch {
    fail();
  }
}

function end(id: number): void {
  watchers.get(id)?.close();
  watchers.delete(id);
}

port.on('message', ({ id, folder }: WatchOrder) => (folder === undefined ? end(id) : begin(id, folder)));
