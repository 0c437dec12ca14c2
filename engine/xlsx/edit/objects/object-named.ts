// An object by the name that the Selection Pane shows, for edits that come as records.
import { tr } from '#types/tr.ts';
import { objectList, type SheetObject } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type SheetGeometry, sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { DrawingError, type DrawnSheet } from './drawing-edit.ts';

/**
 * The geometry that the edits here measure with, as it is in print. The digit width of the
 * editor's options sets the column widths, with the usual digit where none is given.
 */
export const geometryOf = ({ options }: WorkbookEditor, sheet: Sheet): SheetGeometry =>
  printedGeometry(sheetGeometry(sheet, options.digitWidth ?? usualDigit));

/** The objects of a sheet as edits name them. */
export const namedObjects = (book: Workbook, sheet: DrawnSheet): readonly SheetObject[] =>
  objectList(book, sheet, {
    geometry: printedGeometry(sheetGeometry('cells' in sheet ? sheet : firstSheet(book), usualDigit)),
    pointsPerUnit: 1,
  });

/** The only object of that name. */
export function objectNamed(
  editor: WorkbookEditor,
  sheet: DrawnSheet,
  geometry: SheetGeometry,
  name: string,
): SheetObject {
  // One point per unit, so that boxes come out in the same measure as the geometry.
  const objects = objectList(editor.book, sheet, { geometry, pointsPerUnit: 1 });
  // Compared exactly, so case and spaces count.
  const found = objects.filter(each => each.name === name);
  // Names need not be unique. None and several both throw, each with its own message, so an edit
  // never lands on a guessed object.
  if (found.length === 1) return found[0]!;
  throw new DrawingError(
    found.length === 0
      ? tr('There is no object “{name}”.', { name })
      : tr('Several objects are called “{name}”. Give them names of their own first.', { name }),
  );
}

/**
 * Takes the same arguments and throws the same errors, for edits that need no box.
 */
export const idNamed = (...object: Parameters<typeof objectNamed>): string => objectNamed(...object).id;
