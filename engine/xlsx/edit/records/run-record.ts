// Runs edits that came as records: the one door for the window, the agent, scripts and tests.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { checkedKind, describedKinds } from '#core/checks/edit-record.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetEditKind } from './edit-kind.ts';
import { type SheetEditRecord, sheetEditKinds } from './edit-kinds.ts';
import { type EditPlace, placeChecks, placeOf } from './record-place.ts';

/** The kind of a sound record; fails with what is wrong with any other. */
export const kindOf = (record: SheetEditRecord): SheetEditKind =>
  checkedKind(sheetEditKinds, record, placeChecks);

/**
 * Runs an edit as a step of its own, or within the one that is open. Fails with what is wrong with the record, or with
 * what the workbook forbids; then nothing has changed.
 */
export function runRecord(editor: WorkbookEditor, record: SheetEditRecord): void {
  const { step } = kindOf(record);
  editor.transact(step(record), () => finished(runningRecord(editor, record)));
}

/** The same with pauses, within a step. `selected` stands in for what the record doesn't name. */
export function* runningRecord(
  editor: WorkbookEditor,
  record: SheetEditRecord,
  selected?: EditPlace,
): Paced<void> {
  const work = kindOf(record).run(editor, placeOf(editor.book, record, selected), record);
  if (isPaced(work)) yield* work;
}

const isPaced = (work: unknown): work is Paced<unknown> =>
  typeof (work as Partial<Paced<unknown>> | undefined)?.next === 'function';

/** The edits that the agent is offered, a line for each. */
export const describedSheetEdits = (): readonly string[] => describedKinds(sheetEditKinds, placeChecks);
