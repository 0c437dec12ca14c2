// Runs what the page asks for by name, and minds what is true of it: F4 repeats some of it, and grouped sheets share some.
import { type ActionName, actions } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { traitsOf } from '#xlsx/edit/records/run-record.ts';
import { runForGroup } from './sheet-group.ts';
import type { SheetSession } from './sheet-session.ts';

export function runAction(session: SheetSession, name: ActionName, args: readonly unknown[]): unknown {
  const does = actions[name] as (session: SheetSession, ...args: readonly unknown[]) => unknown;
  const run = () => does(session, ...args);
  if (name !== 'edit') {
    if ('repeats' in does) session.repeated = run;
    return run();
  }
  const record = args[0] as SheetEditRecord;
  const { step, repeats, inGroups } = traitsOf(record);
  if (repeats) session.repeated = () => runAction(session, name, args);
  return inGroups && record.sheet === undefined ? runForGroup(session, step, run) : run();
}
