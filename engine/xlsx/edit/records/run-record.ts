// Runs edits that came as records: the one door for the window, the agent, scripts and tests.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { checkedRecord, describedKinds } from '#core/checks/edit-record.ts';
import { tr } from '#types/tr.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import { type ChangedCells, changedCells } from './changed-cells.ts';
import type { SheetEditKind } from './edit-kind.ts';
import { type SheetEditRecord, sheetEditKinds } from './edit-kinds.ts';
import { type EditPlace, placeChecks, placeOf } from './record-place.ts';

/** What is true of an edit, whatever its cells are. */
export interface EditTraits extends Pick<SheetEditKind, 'repeats' | 'inGroups'> {
  /** What the undo button calls it. */
  readonly step: string;
  /** What the window says while it takes long. */
  readonly doing: string;
}

/** Fails for whatever a model or a script can have misspelled. */
export function assertExact(record: SheetEditRecord): void {
  checkedRecord(sheetEditKinds, record, placeChecks, { isStrict: true });
}

export function traitsOf(record: SheetEditRecord): EditTraits {
  const { kind, fields } = checkedRecord(sheetEditKinds, record, placeChecks);
  const { step, doing = () => tr('Calculating…'), repeats, inGroups } = kind;
  return { step: step(fields), doing: doing(), ...(repeats && { repeats }), ...(inGroups && { inGroups }) };
}

/**
 * Runs an edit as a step of its own, or within the one that is open. Fails with what is wrong with the record, or with
 * what the workbook forbids; then nothing has changed. Tells which cells are others now.
 */
export function runRecord(editor: WorkbookEditor, record: SheetEditRecord): readonly ChangedCells[] {
  const before = editor.book;
  editor.transact(traitsOf(record).step, () => finished(runningRecord(editor, record)));
  return changedCells(before, editor.book);
}

/**
 * The same with pauses, within a step. `selected` stands in for what the record doesn't name. Answers the cells that are to
 * be selected next; nothing where the selection stays.
 */
export function* runningRecord(
  editor: WorkbookEditor,
  record: SheetEditRecord,
  selected?: EditPlace,
): Paced<Range | undefined> {
  const { kind, fields } = checkedRecord(sheetEditKinds, record, placeChecks);
  if (!selected && record.at === undefined && !kind.anywhere?.(fields)) {
    throw new Error('Name the cells with “at”.');
  }
  const work = kind.run(editor, placeOf(editor.book, record, selected, kind.takesChartSheets), fields);
  const result = isPaced(work) ? yield* work : work;
  return isRange(result) ? result : undefined;
}

const isRange = (result: unknown): result is Range =>
  typeof result === 'object' && result !== null && 'top' in result && 'right' in result;

const isPaced = (work: unknown): work is Paced<unknown> =>
  typeof (work as Partial<Paced<unknown>> | undefined)?.next === 'function';

/** The edits that the agent is offered, a line for each. */
export const describedSheetEdits = (): readonly string[] => [
  'Every edit may name its “sheet” (else the one in front), and its cells with “at”, such as B2, A1:C9, A1:A9,C1:C9, B:D or 2:5, of another sheet as Plan!A1:C9.',
  ...describedKinds(sheetEditKinds),
];
