// Controls that somebody uses or sets: their value goes into both parts that keep it, and into the linked cell.
import { tr } from '#types/tr.ts';
import { linkedCell } from '#xlsx/drawings/controls/control-cells.ts';
import type { ControlProperties, FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { groupLink, radioGroups } from '#xlsx/drawings/controls/radio-groups.ts';
import { formControls } from '#xlsx/drawings/controls/read-controls.ts';
import { setValue } from '#xlsx/edit/cells/enter.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { CellValue, ValueType } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { checkedProperties, storedReference } from './control-error.ts';
import { writeProperties } from './control-markup.ts';

/**
 * Reads the controls from the book as it is now. Boxes come in points, which is the unit
 * NewControl uses too.
 */
export const controlsOf = (editor: WorkbookEditor, ref: SheetRef): readonly FormControl[] => {
  const sheet = editor.sheet(ref);
  return formControls(editor.book, sheet, { geometry: geometryOf(editor, sheet), pointsPerUnit: 1 });
};

/** What a click changes. */
export type ControlValue = Partial<Pick<ControlProperties, 'checked' | 'sel' | 'val'>>;

/** Gives a control the value that somebody chose on it; whether anything changed. */
export function setControlValue(
  editor: WorkbookEditor,
  ref: SheetRef,
  shapeId: string,
  value: ControlValue,
): boolean {
  // A control that isn't found changes nothing and gives false. The protection check applies to
  // locked controls alone and comes before the step begins.
  const controls = controlsOf(editor, ref);
  const control = controls.find(each => each.shapeId === shapeId);
  if (!control) return false;
  if (control.locked) assertAllowed(editor.sheet(ref), 'objects');
  // The given value isn't looked at here: using an option button means choosing it.
  if (control.type === 'Radio') return chooseRadio(editor, ref, controls, control);
  // Properties that the value doesn't name stay as they are. The cell and both parts are then
  // written without comparing, so this path reports true even for the value the control already
  // had.
  const next = { ...control.properties, ...value };
  return editor.transact(tr('Change Control'), () => {
    writeLinkedValue(editor, ref, control, next);
    writeProperties(editor, ref, control, next);
    return true;
  });
}

/** Checks one option button of its group; whether that wasn't so already. */
function chooseRadio(
  editor: WorkbookEditor,
  ref: SheetRef,
  controls: readonly FormControl[],
  control: FormControl,
): boolean {
  // The group is looked up by the control object itself, so the control has to come from the same
  // list that is given to radioGroups.
  const group = radioGroups(controls).get(control)!;
  const place = linkedCell(editor.book, editor.sheet(ref), groupLink(group));
  // The cell holds the button's place counted from 1, so the third button of a group expects 3.
  // Without a linked cell there is nothing to tell, which counts as told.
  const isTold = !place || place.sheet.cells.valueAt(place.row, place.column) === group.indexOf(control) + 1;
  // True when this button is checked and no other one of the group is. If the cell agrees as well,
  // no step is made.
  const isAlone = group.every(each => (each.properties.checked === 'Checked') === (each === control));
  if (isTold && isAlone) return false;
  editor.transact(tr('Change Control'), () => checkInGroup(editor, ref, group, control));
  return true;
}

/** The group's cell gets the button's place among them. */
function checkInGroup(
  editor: WorkbookEditor,
  ref: SheetRef,
  group: readonly FormControl[],
  control: FormControl,
): void {
  putLinked(editor, ref, groupLink(group), group.indexOf(control) + 1, 'n');
  for (const each of group) {
    const checked = each === control ? 'Checked' : 'Unchecked';
    // Buttons that are already in the right state aren't written again. Usually that leaves two:
    // the one chosen before and the one chosen now.
    if (each.properties.checked !== checked)
      writeProperties(editor, ref, each, { ...each.properties, checked });
  }
}

/** What Format Control sets. Throws a `FormControlError` before anything changes. */
export function setControlProperties(
  editor: WorkbookEditor,
  ref: SheetRef,
  shapeId: string,
  change: Partial<ControlProperties>,
): void {
  const sheet = editor.sheet(ref);
  const controls = controlsOf(editor, ref);
  const control = controls.find(each => each.shapeId === shapeId);
  if (!control) return;
  if (control.locked) assertAllowed(sheet, 'objects');
  // The checks and the conversion of both references run before the step begins, so an error
  // leaves the workbook untouched.
  const stated = checkedProperties(control.type, { ...control.properties, ...change });
  const next = {
    ...stated,
    fmlaLink: storedReference(editor.book, sheet, stated.fmlaLink),
    fmlaRange: storedReference(editor.book, sheet, stated.fmlaRange),
  };
  editor.transact(tr('Format Control'), () => {
    // An option button in a group can't be written alone, since the others share its link and may
    // have to be unchecked.
    const group = radioGroups(controls).get(control);
    if (group) {
      setInGroup(editor, ref, group, control, next);
      return;
    }
    writeProperties(editor, ref, control, next);
    writeLinkedValue(editor, ref, control, next);
  });
}

/** All buttons of a group have one link, and at most one of them is checked. */
function setInGroup(
  editor: WorkbookEditor,
  ref: SheetRef,
  group: readonly FormControl[],
  control: FormControl,
  next: ControlProperties,
): void {
  // If the second of three buttons is set to checked, the other two become unchecked, all three
  // get the new link, and the cell gets 2. If it is set to unchecked, the others keep their state
  // and take over the link, and the cell isn't written.
  const isChosen = next.checked === 'Checked';
  for (const each of group) {
    const own =
      each === control ? next : { ...each.properties, ...(isChosen && { checked: 'Unchecked' as const }) };
    writeProperties(editor, ref, each, { ...own, fmlaLink: next.fmlaLink });
  }
  if (isChosen) putLinked(editor, ref, next.fmlaLink, group.indexOf(control) + 1, 'n');
}

/** The linked cell gets a result, as a formula would give it. */
function writeLinkedValue(
  editor: WorkbookEditor,
  ref: SheetRef,
  { type }: Pick<FormControl, 'type'>,
  { fmlaLink, checked, sel, val }: ControlProperties,
): void {
  // A check box gives TRUE or FALSE, and #N/A when mixed. Spinners and scroll bars give their
  // value, lists the number of the chosen entry. With nothing chosen, sel is 0 and the cell keeps
  // what it has. Types not named here write nothing; option buttons go through putLinked with
  // their place in the group.
  if (type === 'CheckBox') {
    if (checked === 'Mixed') putLinked(editor, ref, fmlaLink, '#N/A', 'e');
    else putLinked(editor, ref, fmlaLink, checked === 'Checked', 'b');
  } else if (type === 'Spin' || type === 'Scroll') putLinked(editor, ref, fmlaLink, val, 'n');
  else if ((type === 'Drop' || type === 'List') && sel > 0) putLinked(editor, ref, fmlaLink, sel, 'n');
}

function putLinked(
  editor: WorkbookEditor,
  ref: SheetRef,
  link: string,
  value: CellValue,
  valueType: ValueType,
): void {
  // The link may lead to another sheet, so the value goes to the sheet that linkedCell found and
  // not to the control's own. A link that gives no cell is passed over.
  const place = linkedCell(editor.book, editor.sheet(ref), link);
  if (place) setValue(editor, place.sheet, place.row, place.column, value, valueType);
}
