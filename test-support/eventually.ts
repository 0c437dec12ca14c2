// For what a running application shows or writes a moment after the keys that ask for it.
import assert from 'node:assert/strict';
import { setTimeout as sleep } from 'node:timers/promises';

const withinMs = 60_000;

/** Looks again, ever less often, until what is seen is as wanted. */
export async function eventually(look: () => unknown, wanted: unknown): Promise<void> {
  const since = Date.now();
  for (let pause = 1; ; pause = Math.min(2 * pause, 50)) {
    const seen = await look();
    try {
      return assert.deepEqual(seen, wanted);
    } catch (difference) {
      if (Date.now() - since > withinMs) throw difference;
      await sleep(pause);
    }
  }
}

/** For a state of which there is nothing to compare: `what` says what never came. */
export async function waitFor(holds: () => boolean | Promise<boolean>, what: string): Promise<void> {
  const since = Date.now();
  for (let pause = 1; !(await holds()); pause = Math.min(2 * pause, 50)) {
    assert.ok(Date.now() - since < withinMs, `Waited in vain: ${what}`);
    await sleep(pause);
  }
}
