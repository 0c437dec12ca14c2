// What can be done about cells that look like mistakes.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { type CellCheck, includingNumbers } from '#xlsx/calculation/audit/cell-checks.ts';
import { numberInText } from '#xlsx/calculation/audit/text-rules.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Position, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { setInput } from './enter.ts';
import { formatCell } from './looks/format.ts';

/** The cells are right as they are: the check doesn't mark them any more, in other programs neither. */
export function ignoreCheck(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  check: CellCheck,
): void {
  // The joined text, such as "B2:B4 D2:D4", is also the key by which an entry is found again. The
  // same ranges in another order make an entry of their own.
  const sqref = ranges.map(rangeText).join(' ');
  editor.transact(tr('Ignore Error'), () => {
    editSheetMarkup(editor, ref, root => {
      const list = ensureChild(root, 'ignoredErrors');
      let entry = elements(list).find(each => attribute(each, 'sqref') === sqref);
      if (!entry) list.children.push((entry = create(sameNamespace(list, 'ignoredError'))));
      setAttribute(entry, 'sqref', sqref);
      // The name of the check serves as the attribute's name, so both must agree. A second check
      // for the same ranges adds an attribute to the entry and leaves the first in place.
      setAttribute(entry, check, 1);
      return true;
    });
  });
}

/** The formula reads the numbers, too, that stand beside its cells. */
export function includeNumbers(editor: WorkbookEditor, ref: SheetRef, { row, column }: Position): void {
  const sheet = editor.sheet(ref);
  const cell = sheet.cells.at(row, column);
  // Leaving before the transaction means that a cell without a formula causes no step.
  if (cell?.formula === undefined) return;
  const formula = includingNumbers(cell, sheet);
  editor.transact(tr('Include These Cells'), () => {
    // putCell is called directly here, without setInput and its check for protection, so the check
    // has to come first.
    assertCellsEditable(sheet, [cell], editor.openedRanges(ref));
    editor.putCell(ref, { ...cell, formula, uncached: true });
  });
}

/** Texts that are numbers are entered again as numbers; all others stay. */
export function convertToNumbers(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): void {
  const { locale = 'en-US' } = editor.options;
  // Cells are gathered first and changed afterwards, so the walk over the grid never meets its own
  // edits.
  const found: (readonly [Cell, string])[] = [];
  for (const range of ranges) {
    editor.sheet(ref).cells.forEachIn(range, cell => {
      // A formula that results in a text is left alone, as entering a number would replace it.
      const isText = cell.formula === undefined && cell.valueType === 's';
      const number = isText ? numberInText(String(cell.value), locale) : undefined;
      if (number !== undefined) found.push([cell, number]);
    });
  }
  editor.transact(tr('Convert to Number'), () => {
    for (const [{ row, column, style }, number] of found) {
      // In a cell with the format @, setInput would keep "12" as a text, so the format changes
      // before the entry. A mark left by an apostrophe needs no such step: setInput removes it
      // when the new entry has none.
      if (style.numberFormat === '@') formatCell(editor, ref, row, column, { numberFormat: 'General' });
      setInput(editor, ref, row, column, number);
    }
  });
}
