// Form controls under the pointer answer clicks. With Ctrl or the right button they are selected, as other objects are.
import { boxOfObject, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import type { Drag, PointerAnswer, PointerAt, Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { controlItems, currentControls, withinLimits } from '#xlsx/drawings/controls/control-cells.ts';
import { objectOfControl } from '#xlsx/drawings/controls/control-objects.ts';
import { listWindow, sliderOf, valueAtSlider } from '#xlsx/drawings/controls/control-parts.ts';
import type { FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { formControls } from '#xlsx/drawings/controls/read-controls.ts';
import { setControlValue } from '#xlsx/edit/controls/set-control.ts';
import { type ControlPress, type Point, pressOn } from './press-control.ts';

/** Those of the sheet in front that show, with the values that they show. */
export function shownControls(session: SheetSession): readonly FormControl[] {
  // Controls that are hidden are dropped before their current values are looked up. When none is
  // left, the empty list goes back as it is.
  const { book, sheet } = session;
  const places = { geometry: session.geometry(sheet), pointsPerUnit: pointsPerPixel };
  const controls = formControls(book, sheet, places).filter(({ hidden }) => !hidden);
  return controls.length > 0 ? currentControls(book, sheet, controls) : controls;
}

/**
 * Answers the pointer in two stages. While it hovers, the control under it and what a press there
 * would do are worked out, and this sets the cursor. The same result is kept for `press`, so a
 * click does what the cursor announced.
 */
export const controlTool: Tool = ({ session, at, window, hit }) => {
  // With Ctrl or the menu button the tool gives no answer, and so it is outside the cells and in
  // an editor that is only for viewing.
  if (at.picks || at.menu || at.control || hit.zone !== 'cells' || session.editor.options.viewOnly)
    return undefined;
  // Where controls overlap, the last of the list wins. Group boxes and labels are passed over, so
  // that a radio button inside a group box is still found.
  const control = shownControls(session).findLast(({ type, box }) => {
    const shown = boxOfObject(window, box);
    const isOver =
      at.x >= shown.x && at.y >= shown.y && at.x <= shown.x + shown.width && at.y <= shown.y + shown.height;
    return isOver && type !== 'GBox' && type !== 'Label';
  });
  // One that is selected is moved.
  if (!control || selectedObjects(session).some(({ id }) => id === objectOfControl(control.shapeId)))
    return undefined;
  // Turns pixels of the window into points of the sheet. The window is asked again at each call,
  // so a drag stays right when the view has moved meanwhile. A box at 75 that is 67.5 wide and
  // shows at 100 with a width of 90 has the scale 4/3; a pointer at 120 then gives 75 + 20 / (4/3)
  // = 90.
  const pointOf = ({ x, y }: PointerAt): Point => {
    const shown = boxOfObject(session.window(), control.box);
    const scale = shown.width / control.box.width;
    return { x: control.box.x + (x - shown.x) / scale, y: control.box.y + (y - shown.y) / scale };
  };
  const items = controlItems(session.book, session.sheet, control.properties.fmlaRange);
  const press = pressOn(control, pointOf(at), items.length, session.drawings.lists.get(control.shapeId));
  return {
    hover: { cursor: press ? 'pointer' : 'default' },
    press: () => (press ? pressed(session, control, press, items, pointOf, at) : { cursor: 'default' }),
  };
};

/**
 * Short presses make their edit here and return a finished answer; held ones return a drag that
 * goes on with the edit.
 */
function pressed(
  session: SheetSession,
  control: FormControl,
  press: ControlPress,
  items: readonly string[],
  pointOf: (at: PointerAt) => Point,
  at: PointerAt,
): Drag | PointerAnswer {
  const { editor, sheet, drawings } = session;
  const { shapeId, properties, macro } = control;
  const answer: PointerAnswer = { cursor: 'pointer', ...(macro && { control: { macro } }) };
  switch (press.does) {
    case 'check':
      // A check box that is mixed becomes checked, as an unchecked one does. A radio button can't
      // be cleared by a second click.
      setControlValue(editor, sheet, shapeId, {
        checked: properties.checked === 'Checked' && control.type === 'CheckBox' ? 'Unchecked' : 'Checked',
      });
      return answer;
    case 'choose': {
      // The lines stay where they are under the pointer.
      const { top } = listWindow(control, items.length, drawings.lists.get(shapeId));
      drawings.scrollList(shapeId, top);
      // `sel` counts lines from 1; `pressOn` has already added the one.
      setControlValue(editor, sheet, shapeId, { sel: press.item });
      return answer;
    }
    case 'scroll':
      drawings.scrollList(shapeId, press.to);
      return answer;
    case 'open': {
      const box = boxOfObject(session.window(), control.box);
      const choices = { shapeId, items, chosen: properties.sel, lines: properties.dropLines, box };
      // A macro of the control travels along with the choices.
      return { cursor: 'pointer', control: { ...answer.control, choices } };
    }
    case 'step':
      return stepping(session, control, press.by);
    case 'slide':
      return sliding(session, control, pointOf, pointOf(at));
    case 'call':
      // Nothing is edited: the answer carries the macro, without which `pressOn` gives no 'call'.
      return answer;
  }
}

/**
 * Milliseconds. The first wait is the longer one, so that a short click makes a single step.
 */
const firstPause = 400;
const nextPause = 60;

/** Changes the value again and again until the button is let go; all that is one step. */
function stepping(session: SheetSession, control: FormControl, by: number): Drag {
  const set = valueSetter(session, control);
  // The first step is made at once, before any timer.
  let value = withinLimits(control.properties.val + by, control.properties);
  set(value);
  let timer = setTimeout(function again() {
    const next = withinLimits(value + by, control.properties);
    // At a limit the value stays the same, and no further timer is set.
    if (next === value) return;
    set((value = next));
    timer = setTimeout(again, nextPause);
  }, firstPause);
  // Letting go and cancelling both just stop the timer; the value that was reached stays.
  const end = () => clearTimeout(timer);
  return { cursor: 'pointer', move: () => ({}), end, cancel: end };
}

/** The slider of a scroll bar follows the pointer. */
function sliding(
  session: SheetSession,
  control: FormControl,
  pointOf: (at: PointerAt) => Point,
  start: Point,
): Drag {
  const slider = sliderOf(control);
  if (!slider) return { cursor: 'pointer', move: () => ({}) };
  const set = valueSetter(session, control);
  const { horiz, val } = control.properties;
  // The distance from the pointer to the start of the slider is kept, so that the slider doesn't
  // jump to the pointer. With the slider at 40 and a press at 46 it is -6, and a pointer at 56
  // puts the slider at 50.
  const place = horiz ? slider.x - start.x : slider.y - start.y;
  let value = val;
  return {
    cursor: 'pointer',
    move: at => {
      const point = pointOf(at);
      const next = valueAtSlider(control, place + (horiz ? point.x : point.y));
      if (next !== value) set((value = next));
      return {};
    },
  };
}

/** Each value takes the place of the one before, so that undo goes back to where the press began. */
function valueSetter({ editor, sheet }: SheetSession, { shapeId }: FormControl): (val: number) => void {
  let takeBack: (() => void) | undefined;
  // From 0 over 1 to 2, the edit to 1 is taken back before the one to 2 is made. Without that,
  // each value would be left as an edit of its own.
  return val => {
    takeBack?.();
    takeBack = editor.preview(tr('Change Control'), () => setControlValue(editor, sheet, shapeId, { val }));
  };
}
