// Changes that may take a while. What is done within a moment is done at once; else the window goes on meanwhile, shows
// how far the work is, and can stop it.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { eventLoopTurn } from '#core/bytes/slices.ts';
import { UserFacingError } from '#types/errors.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { tr } from '#types/tr.ts';
import { refitChangedRows } from '#xlsx/edit/lines/fitting/refit-rows.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface LongWork {
  readonly label: string;
  /** From 0 to 1. */
  readonly share: number;
  /** It can't be stopped. */
  readonly mustEnd?: true;
}

/** What a session knows of the work. */
interface Worked {
  work: LongWork | undefined;
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly editor: WorkbookEditor;
  readonly options: {
    readonly measure: TextMeasurer;
    readonly changed: () => void;
    readonly sliceMs?: number;
  };
}

/** Nothing when all was done at once. Work that somebody stopped ends too, but has changed nothing. */
export type Done = Promise<void> | undefined;

const usualSliceMs = 30;
const tellEveryMs = 150;
const stopped = new WeakSet<Worked>();

/**
 * Makes a step of that name. `then` runs right behind it, and only when it was done. Within another step it can't pause:
 * that is how grouped sheets change together.
 */
export function longChange<Result>(
  session: Worked,
  names: { readonly doing: string; readonly step: string },
  change: () => Paced<Result>,
  then: (result: Result) => void = () => {},
): Done {
  const { editor, options } = session;
  function* fitted(): Paced<Result> {
    const before = session.book;
    const result = yield* change();
    refitChangedRows(editor, before, options.measure);
    return result;
  }
  if (editor.transacting) {
    then(finished(fitted()));
    return undefined;
  }
  // The part of a large sheet takes long to unpack: whoever edits it, or saves the change, finds it ready.
  void session.book.package.inflateAhead(session.sheet.part);
  return longWork(session, names.doing, editor.transactInSteps(names.step, fitted), then);
}

/** Goes through work that the editor lets pause. */
export function longWork<Result>(
  session: Worked,
  label: string,
  work: Paced<Result>,
  then: (result: Result) => void = () => {},
): Done {
  if (session.work) throw new UserFacingError(tr('Wait until the list is done, or stop it.'));
  stopped.delete(session);
  const { sliceMs = usualSliceMs } = session.options;
  let told = performance.now();
  session.work = { label, share: 0 };
  const end = () => {
    session.work = undefined;
    session.options.changed();
  };
  /** Whether the work is through after another slice. */
  const goesThrough = (): boolean => {
    const until = performance.now() + sliceMs;
    try {
      for (;;) {
        const { done, value } = work.next();
        const now = performance.now();
        if (done) {
          end();
          then(value);
          return true;
        }
        if (now < until) continue;
        if (now - told > tellEveryMs) {
          told = now;
          session.work = { label, share: value };
          session.options.changed();
        }
        return false;
      }
    } catch (error) {
      end();
      throw error;
    }
  };
  const goOn = async () => {
    for (;;) {
      await eventLoopTurn();
      if (stopped.has(session)) {
        work.return(undefined as Result);
        end();
        return;
      }
      if (goesThrough()) return;
    }
  };
  return goesThrough() ? undefined : goOn();
}

/** Waits for something that can't be stopped, such as a password's check: whatever is asked meanwhile comes after it. */
export async function waitFor<Result>(
  session: Worked,
  label: string,
  work: () => Promise<Result>,
): Promise<Result> {
  if (session.work) throw new UserFacingError(tr('Wait until the list is done, or stop it.'));
  session.work = { label, share: 0, mustEnd: true };
  try {
    return await work();
  } finally {
    session.work = undefined;
    session.options.changed();
  }
}

export function stopWork(session: Worked): void {
  if (session.work) stopped.add(session);
}
