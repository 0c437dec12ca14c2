// Work that takes a while: the window goes on meanwhile, shows how far it is, and can stop it.
import { inSlices } from '#core/bytes/slices.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Steps } from '#xlsx/edit/data/steps.ts';
import type { SheetSession } from './sheet-session.ts';

export interface LongWork {
  readonly label: string;
  /** From 0 to 1. */
  readonly share: number;
}

const sliceMs = 30;
const tellEveryMs = 150;
const stops = new WeakMap<SheetSession, AbortController>();

/** Whether it was done: false when somebody stopped it, and then nothing has changed. */
export async function runSteps(session: SheetSession, label: string, steps: Steps): Promise<boolean> {
  if (session.work) throw new UserFacingError(tr('Wait until the list is done, or stop it.'));
  const { id, cells } = session.sheet;
  const stop = new AbortController();
  stops.set(session, stop);
  let told = performance.now();
  let change = () => {};
  session.work = { label, share: 0 };
  const step = () => {
    const { done, value } = steps.next();
    if (done) {
      change = value;
      return false;
    }
    if (performance.now() - told > tellEveryMs) {
      told = performance.now();
      session.work = { label, share: value };
      session.options.changed();
    }
    return true;
  };
  try {
    await inSlices(step, { signal: stop.signal, budgetMs: sliceMs });
    if (session.book.sheets.find(sheet => sheet.id === id)?.cells !== cells) {
      throw new UserFacingError(tr('The sheet was changed meanwhile. Try again.'));
    }
    change();
    return true;
  } catch (error) {
    if (stop.signal.aborted) return false;
    throw error;
  } finally {
    session.work = undefined;
    session.options.changed();
  }
}

export function stopWork(session: SheetSession): void {
  stops.get(session)?.abort();
}
