// Form controls that lie on cells come along where these are copied or moved.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { formControls } from '#xlsx/drawings/controls/read-controls.ts';
import { deleteControls, putControls } from '#xlsx/edit/controls/change-controls.ts';
import { copiedControls, pasteControls } from '#xlsx/edit/controls/copy-controls.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type MovedCells, moveCellsInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/**
 * Carries form controls along with the cells they lie on and keeps their linked cells right.
 * controlsOn picks the controls, moveControls shifts them within a sheet or pastes them into
 * another one and deletes them from the first, and arrivedControls adapts those that come from
 * another workbook. Both ways between sheets rewrite links through withLinks.
 */
type Distance = { readonly x: number; readonly y: number };

/**
 * Boxes are measured in pixels here, so a distance that is added to them has to be in pixels too.
 */
export const controlsOn = (
  session: SheetSession,
  book: Workbook,
  sheet: Sheet,
  lies: (control: FormControl) => boolean,
): readonly FormControl[] =>
  formControls(book, sheet, { geometry: session.geometry(sheet), pointsPerUnit: pointsPerPixel }).filter(
    lies,
  );

/** Moves those of cells that were cut, once the cells are in their place. */
export function moveControls(
  editor: WorkbookEditor,
  from: number,
  to: number,
  moved: readonly FormControl[],
  by: Distance,
): void {
  // A protected target sheet leaves the controls where they were.
  if (moved.length === 0 || editor.sheet(to).protection) return;
  // Within one sheet the controls keep their ids and links, and only their boxes shift.
  if (from === to) {
    const place = ({ shapeId, box }: FormControl) =>
      [shapeId, { ...box, x: box.x + by.x, y: box.y + by.y }] as const;
    putControls(editor, to, new Map(moved.map(place)));
    return;
  }
  const ids = moved.map(({ shapeId }) => shapeId);
  const boxes = new Map(moved.map(({ shapeId, box }) => [shapeId, box]));
  // A link without a sheet means the control's own sheet, so after the move it would point to
  // other cells. From a sheet One, $A$1 becomes One!$A$1, while a link that names a sheet stays.
  const prefix = `${sheetPrefixText(editor.sheet(from).name)}!`;
  const leaving = ids.flatMap(id =>
    copiedControls(editor, from, [id]).map(control => ({
      ...withLinks(control, link => (link.includes('!') ? link : prefix + link)),
      box: boxes.get(id)!,
    })),
  );
  pasteControls(editor, to, tr('Paste'), leaving, by);
  // Deleting comes last, since the copies are read from these controls.
  deleteControls(editor, from, ids);
}

/** Those of another workbook: only linked cells that came along are here. */
export const arrivedControls = (controls: readonly NewControl[], came: MovedCells): readonly NewControl[] =>
  controls.map(control =>
    withLinks(control, link => {
      // A link that comes back unchanged is taken to lie outside the cells that came, so it isn't
      // kept.
      const here = moveCellsInFormula(link, came.source, came);
      return here === link ? '' : here;
    }),
  );

function withLinks(control: NewControl, change: (link: string) => string): NewControl {
  const { properties } = control;
  // A control without properties has no links to change and is handed back as it is.
  if (!properties) return control;
  const changed = (link: string) => (link === '' ? '' : change(link));
  const [fmlaLink, fmlaRange] = [changed(properties.fmlaLink), changed(properties.fmlaRange)];
  return { ...control, properties: { ...properties, fmlaLink, fmlaRange } };
}
