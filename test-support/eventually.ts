import assert from 'node:assert/strict';
import { setTimeout as sleep } from 'node:timers/promises';

const withinMs = 60_000;

/** For what a running application shows or writes a moment after the keys that ask for it. */
export async function eventually<Seen>(look: () => Seen | Promise<Seen>, wanted: Seen): Promise<void> {
  const since = Date.now();
  for (;;) {
    const seen = await look();
    try {
      return assert.deepEqual(seen, wanted);
    } catch (difference) {
      if (Date.now() - since > withinMs) throw difference;
      await sleep(50);
    }
  }
}
