// Collects a thread's garbage when it is asked to, not when the runtime thinks of it.
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

type Collect = (how: { readonly type: 'major'; readonly flavor?: 'last-resort' }) => void;

let exposed: Collect | undefined;

function collector(): Collect {
  if (exposed) return exposed;
  setFlagsFromString('--expose-gc');
  exposed = runInNewContext('gc') as Collect;
  return exposed;
}

export const collectGarbage = (): void => collector()({ type: 'major' });

/** Also gives memory back that the runtime would keep for itself; takes longer. */
export const collectAllGarbage = (): void => collector()({ type: 'major', flavor: 'last-resort' });

/** What the thread's heap takes of the process's memory, with the byte arrays that hang on it. */
export function heapFootprint(): number {
  const { total_heap_size: heap, external_memory: external } = getHeapStatistics();
  return heap + external;
}
