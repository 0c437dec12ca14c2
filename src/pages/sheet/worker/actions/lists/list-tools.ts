// Tools for lists: rows that are there twice, and texts that belong in several columns.

import { selectedAround, selectedRange } from '#pages/sheet/selection/selection.ts';
import { widenFor } from '#pages/sheet/worker/actions/edit.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { isCharted } from '#xlsx/edit/charts/charted-cells.ts';
import { fillingByExample } from '#xlsx/edit/data/examples/fill-by-example.ts';
import { toggleCheckboxes } from '#xlsx/edit/data/tools/checkboxes.ts';
import type { FieldFormat } from '#xlsx/edit/data/tools/entered-fields.ts';
import { justifyRange } from '#xlsx/edit/data/tools/justify.ts';
import { proposedFormats } from '#xlsx/edit/data/tools/proposed-formats.ts';
import { type DuplicatesRemoved, removeDuplicates } from '#xlsx/edit/data/tools/remove-duplicates.ts';
import {
  addingSubtotals,
  removeAllSubtotals,
  type SubtotalOptions,
} from '#xlsx/edit/data/tools/subtotals.ts';
import {
  overwrites,
  type SplitTarget,
  splitColumn,
  splittingToColumns,
} from '#xlsx/edit/data/tools/text-to-columns.ts';
import { isSingleCell, position, type Range } from '#xlsx/model/address.ts';
import type { SplitOptions } from '#xlsx/text-files/split-text.ts';
import { listRange } from './sort-and-filter.ts';

export function removeDoubles(
  session: SheetSession,
  rows: Range,
  columns: readonly number[],
): DuplicatesRemoved {
  const { editor, sheet, selection } = session;
  const result = removeDuplicates(editor, sheet, rows, columns);
  if (result.removed > 0) {
    const range = { ...rows, bottom: rows.top + result.remaining - 1 };
    session.select(selectedAround(range, selection.active), true);
  }
  return result;
}

const previewedRows = 50;

/** The fields of the first rows, for the dialog. Numbers and dates that stay whole look as they do in their cells. */
export function previewSplit(
  { editor, sheet, selection }: SheetSession,
  options: SplitOptions,
): readonly (readonly string[])[] {
  const [range] = selection.ranges;
  const bottom = Math.min(range.bottom, range.top + previewedRows - 1);
  const look = lookFor(editor.book, editor.options);
  return splitColumn(editor, sheet, { ...range, bottom }, options).map((fields, at) => {
    const cell = sheet.cells.at(range.top + at, range.left);
    return fields.length === 1 && typeof cell?.value === 'number' ? [formatCell(cell, look)] : fields;
  });
}

const judgedRows = 5000;

/** What the fields probably are. A column that stays one is often split to make numbers of its texts, codes or not. */
export function formatsToSplit(
  { editor, sheet, selection }: SheetSession,
  options: SplitOptions,
): readonly FieldFormat[] {
  const [range] = selection.ranges;
  const bottom = Math.min(range.bottom, range.top + judgedRows - 1);
  const isText = (at: number) => typeof sheet.cells.at(range.top + at, range.left)?.value === 'string';
  const texts = splitColumn(editor, sheet, { ...range, bottom }, options).filter((_, at) => isText(at));
  return texts.some(({ length }) => length > 1) ? proposedFormats(texts) : [];
}

/** What tells by which signs the column is to be split: numbers and times are whole as they are. */
export function textsToSplit({ sheet, selection }: SheetSession): readonly string[] {
  const texts: string[] = [];
  const [{ top, left, bottom }] = selection.ranges;
  const previewed = { top, bottom: Math.min(bottom, top + previewedRows - 1), left, right: left };
  sheet.cells.forEachIn(previewed, ({ value }) => {
    if (typeof value === 'string') texts.push(value);
  });
  return texts;
}

/** `destination` is an address; an empty one stands for the column itself. */
export interface AskedSplit extends Omit<SplitTarget, 'destination'> {
  readonly destination: string;
}

function targetOf({ destination, ...target }: AskedSplit): SplitTarget {
  if (!destination.trim()) return target;
  try {
    return { ...target, destination: position(destination.trim()) };
  } catch {
    throw new UserFacingError(tr('“{text}” doesn’t name a cell.', { text: destination }));
  }
}

export function splitOverwrites(
  { editor, sheet, selection }: SheetSession,
  options: SplitOptions,
  asked: AskedSplit,
): boolean {
  return overwrites(editor, sheet, selection.ranges[0], options, targetOf(asked));
}

export function splitSelection(session: SheetSession, options: SplitOptions, asked: AskedSplit): Done {
  const { editor, sheet, selection } = session;
  const target = targetOf(asked);
  return longChange(session, { doing: tr('Splitting…'), step: tr('Text to Columns') }, () =>
    splittingToColumns(editor, sheet, selection.ranges[0], options, target),
  );
}

/** Sums up each group of the list, whose first row holds the headers. */
export function subtotal(session: SheetSession, list: Range, options: SubtotalOptions): Done {
  const { editor, sheet, selection } = session;
  return longChange(
    session,
    { doing: tr('Calculating…'), step: tr('Subtotals') },
    function* () {
      const written = yield* addingSubtotals(editor, sheet, list, options);
      widenFor(session, [written]);
      return written;
    },
    written => session.select(selectedRange(written, selection.active), true),
  );
}

/** Whether charts show the list that is selected, with whatever stands between its lines. */
export const isListCharted = ({ book, sheet, selection }: SheetSession): boolean =>
  isCharted(book, sheet, selection.ranges[0]);

export function dropSubtotals({ editor, sheet }: SheetSession, list: Range): void {
  removeAllSubtotals(editor, sheet, list);
}

/** On all sheets that are edited together; nothing happens where the one in front has none. */
export function turnCheckboxes({ editor, selection, group }: SheetSession): boolean {
  const turn = (sheet: number) => toggleCheckboxes(editor, sheet, selection.ranges);
  return editor.transact(tr('Toggle Checkbox'), () => {
    const isTurned = turn(group.front);
    if (isTurned) group.others.forEach(turn);
    return isTurned;
  });
}

/** Of the list around the active cell, or of the selected rows. */
export function flashFill(session: SheetSession): Done {
  const { editor, sheet, selection } = session;
  const [selected] = selection.ranges;
  const { column } = selection.active;
  const isList = isSingleCell(selected);
  const { top: first, bottom } = isList ? listRange(session).whole : selected;
  const isTyped = (row: number) => sheet.cells.valueAt(row, column) !== null;
  // Who begins right below the headers has none for this column yet.
  const top = isList && !isTyped(first) && isTyped(first + 1) ? first + 1 : first;
  return longChange(session, { doing: tr('Filling…'), step: tr('Flash Fill') }, () =>
    fillingByExample(editor, sheet, { top, bottom, left: column, right: column }),
  );
}

export function justify({ editor, sheet, selection, options }: SheetSession): void {
  justifyRange(editor, sheet, selection.ranges[0], options.measure);
}
