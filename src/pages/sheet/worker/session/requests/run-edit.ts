// Edits of the engine's table with what that tells of them: F4 repeats some, and grouped sheets share some.
import { edit } from '#pages/sheet/worker/actions/edit.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { traitsOf } from '#xlsx/edit/records/run-record.ts';
import type { Done } from './long-work.ts';
import { runForGroup } from './sheet-group.ts';

export function runEdit(session: SheetSession, record: SheetEditRecord): Done {
  const { step, repeats, inGroups } = traitsOf(record);
  const run = () => edit(session, record);
  if (repeats) session.repeatBy(() => runEdit(session, record));
  return inGroups && record.sheet === undefined ? runForGroup(session, step, run) : run();
}
