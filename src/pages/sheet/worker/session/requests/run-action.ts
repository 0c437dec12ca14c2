// Runs what the page asks for by name, and minds what is true of it: F4 repeats some of it.
import { type ActionName, actions } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';

export function runAction(session: SheetSession, name: ActionName, args: readonly unknown[]): unknown {
  const does = actions[name] as (session: SheetSession, ...args: readonly unknown[]) => unknown;
  const run = () => does(session, ...args);
  if ('repeats' in does) session.repeatBy(run);
  return run();
}
