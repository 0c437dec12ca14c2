/*
 * Presses form controls through the pointer of a session without a browser and reads the outcome
 * from the linked cell A1. `pressing` builds a sheet with one control of the wanted type and hands
 * back the session, a click measured from the corner of the control, and a look at the cell. The
 * tests cover a single click, a held button and the choice of a line.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { boxOfObject } from '#pages/sheet/objects/object-actions.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import type { PointerAnswer, PointerAt } from '#pages/sheet/worker/pointer/tool.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import type { ControlType } from '#xlsx/drawings/controls/form-control.ts';
import { insertControls } from '#xlsx/edit/controls/insert-control.ts';
import { setControlProperties } from '#xlsx/edit/controls/set-control.ts';
import { shownControls } from './control-tool.ts';

function pressing(type: ControlType) {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 1000, height: 800, scale: 1 };
  const { editor, sheet } = session;
  // A spinner is narrower than high here, and a list box gets nine cells to show.
  const box = { x: 100, y: 100, width: type === 'Spin' ? 15 : 90, height: 60 };
  const [id] = insertControls(editor, sheet, 'Insert', [{ type, box }]);
  setControlProperties(editor, sheet, id!, { fmlaLink: 'A1', fmlaRange: type === 'List' ? 'C1:C9' : '' });
  const pointer = new Pointer(session);
  const at = (x: number, y: number, more: Partial<PointerAt> = {}): PointerAt => {
    const shown = boxOfObject(session.window(), shownControls(session)[0]!.box);
    return { x: shown.x + x, y: shown.y + y, shift: false, control: false, clicks: 1, ...more };
  };
  const click = (...place: Parameters<typeof at>): PointerAnswer => {
    const answer = pointer.down(at(...place));
    pointer.up();
    return answer;
  };
  return { session, click, cell: () => session.sheet.cells.valueAt(1, 1) };
}

test('a click ticks a check box and writes its cell; with Ctrl it selects it, and then it is moved', () => {
  const { session, click, cell } = pressing('CheckBox');
  click(10, 40);
  assert.equal(cell(), true);
  session.undo();
  assert.equal(cell(), false);
  assert.equal(click(10, 40, { control: true }).object, 'control 1025');
  // No Ctrl this time: the control is still selected, so the click takes hold of the object and
  // leaves the cell alone.
  assert.ok(click(10, 40).object);
  assert.equal(cell(), false);
});

test('a held spinner goes on and is one step', async () => {
  const { session, cell } = pressing('Spin');
  // `click` lets go at once, so holding the button needs a pointer of its own.
  const pointer = new Pointer(session);
  const shown = boxOfObject(session.window(), shownControls(session)[0]!.box);
  pointer.down({ x: shown.x + 5, y: shown.y + 5, shift: false, control: false, clicks: 1 });
  // The first step comes with the press. A value of 2 shows that the timer has made another.
  while (Number(cell()) < 2) await new Promise(soon => setTimeout(soon, 20));
  pointer.up();
  session.undo();
  assert.equal(cell(), 0);
});

test('a line of a list box is chosen by its place', () => {
  const { click, cell } = pressing('List');
  // 25 pixels below the top edge lies the second line, and the cell gets its number counted from
  // 1.
  click(20, 25);
  assert.equal(cell(), 2);
});
