// The edits of form controls. A control is meant by its name, as the Selection Pane shows it.
import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNumber,
  requireString,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  type ControlProperties,
  type ControlType,
  controlTypes,
} from '#xlsx/drawings/controls/form-control.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { insertControls } from './insert-control.ts';
import { controlsOf, setControlProperties } from './set-control.ts';

/**
 * Describes two edits of form controls: one puts a new control over a range, the other changes the
 * properties of a control that is there. Each pairs checks of its fields with a `run` that turns
 * what the caller names, cells or a control's name, into the box or shape number that the
 * functions for controls work with.
 */
const optionalNumber = optional(requireNumber);

/**
 * A field may be left out, and a number is only checked to be one here. Whether it lies in range
 * and fits the others is tested later, in `setControlProperties`, so `inc: 0` passes this record
 * and is refused there.
 */
const changes = {
  val: optionalNumber,
  min: optionalNumber,
  max: optionalNumber,
  inc: optionalNumber,
  page: optionalNumber,
  fmlaLink: optionalString,
  fmlaRange: optionalString,
  dropLines: optionalNumber,
  sel: optionalNumber,
  checked: optional(oneOf('Checked', 'Mixed', 'Unchecked')),
  threeD: optionalBoolean,
  horiz: optionalBoolean,
};

/**
 * Where two controls share a name, the first in the sheet's order is taken.
 */
function controlNamed(editor: WorkbookEditor, sheet: Sheet, name: string): string {
  const found = controlsOf(editor, sheet).find(each => each.name === name);
  if (!found) throw new UserFacingError(tr('There is no object “{name}”.', { name }));
  return found.shapeId;
}

export const controlKinds = {
  insert_control: kind<{ readonly type: ControlType }>({
    fields: { type: oneOf(...controlTypes) },
    help: 'Puts a form control over the cells: a check box, a list, a spinner … (GBox is a group box, Drop a combo box).',
    step: () => tr('Insert Control'),
    // Further ranges of a selection are ignored; the control covers the first.
    run(editor, { sheet, ranges: [range] }, { type }) {
      const { columns, rows } = geometryOf(editor, sheet);
      const { top, left, bottom, right } = range!;
      const [x, y] = [columns.start(left), rows.start(top)];
      // The far edges are the starts of the next column and row, so the last ones are covered too:
      // two columns of 48 points give a width of 96.
      const box = { x, y, width: columns.start(right + 1) - x, height: rows.start(bottom + 1) - y };
      insertControls(editor, sheet, tr('Insert Control'), [{ type, box }]);
    },
  }),
  set_control: kind<{ readonly control: string; readonly change: Partial<ControlProperties> }>({
    fields: { control: requireString, change: record(changes) },
    help: 'Sets a form control by its name: `change` may hold fmlaLink (the cell with its value), fmlaRange (the cells with its choices), checked, sel, val, min, max, inc, page.',
    step: () => tr('Format Control'),
    run: (editor, { sheet }, { control, change }) =>
      setControlProperties(editor, sheet, controlNamed(editor, sheet, control), change),
    anywhere: always,
  }),
};
