// Sheets that are edited together: what is done on the one in front happens on all of them. Typing knows them by itself.
import type { Actions } from '#pages/sheet/worker/actions/actions.ts';
import { tr } from '#types/tr.ts';
import type { SheetSession } from './sheet-session.ts';

/** The edits that are made on all of them, with the names of their steps. */
const shared = new Map<keyof Actions, string>([
  ['addCheckboxes', tr('Insert Checkbox')],
  ['clear', tr('Clear')],
  ['clearSelection', tr('Clear')],
  ['drawBorders', tr('Borders')],
  ['enterInAll', tr('Typing')],
  ['format', tr('Format Cells')],
  ['formatSelection', tr('Format Cells')],
  ['hide', tr('Hide or Show')],
  ['insert', tr('Insert')],
  ['insertBlock', tr('Insert Cells')],
  ['merge', tr('Merge Cells')],
  ['remove', tr('Delete')],
  ['removeBlock', tr('Delete Cells')],
  ['size', tr('Size')],
]);

/** Does it on every sheet of the group as one step; a refusal on one of them leaves all as they were. */
export function runForGroup(session: SheetSession, action: keyof Actions, run: () => unknown): unknown {
  const { front, others } = session.group;
  const label = shared.get(action);
  if (label === undefined || others.length === 0) return run();
  return session.editor.transact(label, () => {
    for (const id of others) session.actOn(id, run);
    return session.actOn(front, run);
  });
}
