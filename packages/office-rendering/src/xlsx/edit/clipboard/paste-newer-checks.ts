// Checks of input that a sheet keeps in its extensions, such as lists on other sheets: they go along with copied cells.
import { firstCell } from '#xlsx/edit/data/rules/stored-rules.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import {
  addToExtension,
  detachedEntry,
  extensionLists,
  extensionRanges,
  setExtensionRanges,
  tidyExtensions,
} from '#xlsx/edit/markup/extension-lists.ts';
import { joinedRanges, rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangesTouch } from '#xlsx/model/address.ts';
import { isElement, type RawElement, rawChildren } from '#xlsx/raw-xml/element.ts';
import { type CopiedCells, fromSheet } from './copied-cells.ts';
import { landings, type Placement, placedRanges } from './placement.ts';

/** `source` is the markup from which the cells were copied. Call it within the step that pastes. */
export function pasteNewerChecks(
  editor: WorkbookEditor,
  ref: SheetRef,
  source: RawElement,
  copied: CopiedCells,
  placement: Placement,
): void {
  const { sheet, range, cut } = copied;
  const moves = fromSheet(copied, placement);
  // The landed checks are made from the copied markup before either sheet is edited, so clearing
  // below can't take anything from them.
  const landed = extensionLists(source, 'dataValidations').flatMap(list =>
    rawChildren(list, 'dataValidation').flatMap(check => {
      const ranges = joinedRanges(extensionRanges(check).flatMap(each => landings(each, moves)));
      if (ranges.length === 0) return [];
      const made = detachedEntry(source, list, check);
      // The identifier belongs to the original entry and must not appear twice.
      for (const name of made.attrs.keys()) if (name.endsWith(':uid')) made.attrs.delete(name);
      place(made, ranges);
      return [made];
    }),
  );
  // The old place is cleared before the new checks are added; where both overlap, the other order
  // would clear what was just pasted.
  if (cut) editSheetMarkup(editor, sheet, root => clearChecks(root, [range]));
  editSheetMarkup(editor, ref, root => {
    const cleared = clearChecks(root, placedRanges(placement));
    if (landed.length > 0) addToExtension(root, 'dataValidations', landed);
    // Tells the editing call whether the markup changed.
    return cleared || landed.length > 0;
  });
}

/** `home` is the markup of the sheet. Call it within a step. */
export function clearNewerChecks(editor: WorkbookEditor, ref: SheetRef, home: RawElement, area: Range): void {
  // Looks first, so that the sheet's markup isn't edited when no check lies on the area.
  const isTouched = extensionLists(home, 'dataValidations').some(list =>
    rawChildren(list, 'dataValidation').some(check => rangesTouch(extensionRanges(check), area)),
  );
  if (isTouched) editSheetMarkup(editor, ref, root => clearChecks(root, [area]));
}

/** Formulas are written for the first cell. */
function place(check: RawElement, ranges: readonly Range[]): void {
  // The old first cell has to be read before the ranges are replaced. A check moved from B2 to D4
  // shifts its formulas by two rows and two columns, so A2 becomes C4.
  const [before, after] = [firstCell(extensionRanges(check)), firstCell(ranges)];
  changeFormulas(check, formula =>
    formulaTranslator(formula)(after.row - before.row, after.column - before.column),
  );
  setExtensionRanges(check, ranges);
}

/**
 * Takes the areas out of each check and tells whether any check was touched.
 */
function clearChecks(root: RawElement, areas: readonly Range[]): boolean {
  let changed = false;
  for (const list of extensionLists(root, 'dataValidations')) {
    const kept = list.children.filter(node => {
      if (!isElement(node)) return true;
      const before = extensionRanges(node);
      const left = rangesBeside(before, areas);
      // An unchanged list is recognized by identity, so rangesBeside has to give back the very
      // array when nothing was taken out.
      if (left === before) return true;
      changed = true;
      // If A1:A2 is cleared from a check on A1:A4, the first cell becomes A3. The formulas shift
      // by two rows so that the remaining cells are tested as before.
      if (left.length > 0) place(node, left);
      return left.length > 0;
    });
    // The nodes are replaced within the same array, which the markup tree holds.
    list.children.splice(0, list.children.length, ...kept);
  }
  if (changed) tidyExtensions(root, 'dataValidations');
  return changed;
}
