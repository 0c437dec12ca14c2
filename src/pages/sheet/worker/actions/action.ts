// What the worker has to know of an action beside what it does.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';

export interface ActionTraits {
  /** It means the same on any cells, so that F4 does it again on others. */
  readonly repeats?: true;
  /** It changes nothing in the workbook: it is done at once, whatever else is under way. */
  readonly duringWork?: true;
}

type Run = (session: SheetSession, ...args: never[]) => unknown;

/** An action with what is true of it; most need none of this. */
export const action = <Does extends Run>(traits: ActionTraits, does: Does): Does & ActionTraits =>
  Object.assign(((session, ...args) => does(session, ...args)) as Does, traits);
