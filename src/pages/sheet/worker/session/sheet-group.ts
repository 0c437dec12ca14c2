// Sheets that are edited together: what is typed and formatted on the one in front happens on all of them.
import type { Actions } from '#pages/sheet/worker/actions/actions.ts';
import { step } from '#pages/sheet/worker/actions/keys.ts';
import { type AfterEntry, stopTyping } from '#pages/sheet/worker/actions/typing.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { widenColumns } from '#xlsx/edit/lines/widen-columns.ts';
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
export function runForGroup(
  session: SheetSession,
  action: keyof Actions,
  args: readonly unknown[],
  run: () => unknown,
): unknown {
  const { front, others } = session.group;
  const label = shared.get(action);
  if (others.length === 0) return run();
  if (action === 'enter') return enterInGroup(session, ...(args as [text: string, after: AfterEntry]));
  if (label === undefined) return run();
  return session.editor.transact(label, () => {
    for (const id of others) session.actOn(id, run);
    return session.actOn(front, run);
  });
}

/** An entry goes into the same cell of each sheet. */
function enterInGroup(session: SheetSession, text: string, after: AfterEntry): true {
  const { row, column } = session.typing ?? session.selection.active;
  const { editor, options, group } = session;
  const cell = { top: row, left: column, bottom: row, right: column };
  session.change(tr('Typing'), () => {
    for (const id of [group.front, ...group.others]) {
      setInput(editor, id, row, column, text);
      widenColumns(editor, id, [cell], options.measure, options.locale);
    }
  });
  stopTyping(session);
  if (after !== 'stay')
    step(session, after === 'right' || after === 'left', after === 'up' || after === 'left');
  return true;
}
