// Keys while objects are selected: they move, size and turn them, go to the next one, delete and leave them.
import { pressedKeys, shortcutKeys } from '#pages/shared/commands/shortcuts.ts';
import { reframed } from '#shapes/place/arranged.ts';
import { tr } from '#types/tr.ts';
import { objectTables } from './object-commands.ts';
import type { DrawnObject, ObjectEditor } from './object-editor.ts';

/** How far an arrow key moves, in points; with Ctrl by as little as can be seen. */
const [step, smallStep] = [6, 0.75];

type Direction = readonly [x: number, y: number];

const directions: Readonly<Record<string, Direction>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

type Keys = Pick<KeyboardEvent, 'key' | 'code' | 'altKey' | 'shiftKey' | 'ctrlKey' | 'metaKey'>;

/** While objects are selected, their shortcuts go before those that the same keys have in a text or in cells. */
export function pressObjectShortcut(editor: ObjectEditor, event: Keys): boolean {
  if (!event.ctrlKey && !event.metaKey) return false;
  const pressed = pressedKeys(event);
  const command = objectTables
    .flatMap(table => table.commands(() => editor))
    .find(each => each.shortcut && shortcutKeys(each.shortcut).includes(pressed) && each.enabled);
  void command?.run();
  return command !== undefined;
}

/** A letter, F2 or Enter begins to type. */
const pressTextKey = (editor: ObjectEditor, key: string): boolean =>
  key === 'F2' || key === 'Enter'
    ? editor.type?.() === true
    : key.length === 1 && editor.type?.(key) === true;

/** The picture stays selected then. */
export const endsCropping = ({ key }: Pick<KeyboardEvent, 'key'>): boolean =>
  key === 'Escape' || key === 'Enter';

/** `true` when the key was used. */
export function pressObjectKey(editor: ObjectEditor, event: Keys): boolean {
  const isControl = event.ctrlKey || event.metaKey;
  const selected = editor.selected();
  if (event.key === 'Tab' && !isControl) {
    selectNext(editor, event.shiftKey ? -1 : 1);
    return true;
  }
  if (selected.length === 0) return false;
  if (selected.length === 1 && editor.key?.(event)) return true;
  if (pressObjectShortcut(editor, event)) return true;
  if (event.key === 'Escape') {
    // From a member to its group, then away.
    const [{ group } = {} as DrawnObject] = selected;
    editor.select(group === undefined ? [] : [group]);
    return true;
  }
  if (event.key === 'Delete' || (event.key === 'Backspace' && !event.altKey)) {
    editor.remove();
    return true;
  }
  if (!isControl && !event.altKey && pressTextKey(editor, event.key)) return true;
  const direction = directions[event.key];
  if (!direction) return false;
  if (event.altKey) turn(editor, selected, direction);
  else if (event.shiftKey) resize(editor, selected, direction);
  else return nudge(editor, selected, direction, isControl ? smallStep : step);
  return true;
}

/** The next object, or the one before; without a selection the first or last. */
export function selectNext(editor: ObjectEditor, by: 1 | -1): void {
  const objects = editor.objects().filter(({ group, format }) => group === undefined && !format.hidden);
  if (objects.length === 0) return;
  const selected = new Set(editor.selected().map(({ id }) => id));
  const at = objects.findIndex(({ id }) => selected.has(id));
  const next = at < 0 ? (by > 0 ? 0 : -1) : (at + by) % objects.length;
  editor.select([objects.at(next)!.id]);
}

/** The same key again goes on with the step before. */
const joinsOf = (what: string, objects: readonly DrawnObject[]) =>
  `${what} ${objects.map(({ id }) => id).join(' ')}`;

const free = (objects: readonly DrawnObject[], lock: 'move' | 'resize' | 'turn') =>
  objects.filter(({ locks }) => !locks?.[lock]);

/** What text carries can't be moved: there the key leads on through the text. */
function nudge(
  editor: ObjectEditor,
  objects: readonly DrawnObject[],
  [x, y]: Direction,
  by: number,
): boolean {
  const moves = reframed(free(objects, 'move'), frame => ({
    ...frame,
    x: frame.x + x * by,
    y: frame.y + y * by,
  }));
  if (moves.size > 0) editor.place(tr('Move'), moves, joinsOf('nudge', objects));
  return moves.size > 0;
}

/** Shift and an arrow make objects larger or smaller by a tenth. */
function resize(editor: ObjectEditor, objects: readonly DrawnObject[], [x, y]: Direction): void {
  const grow = (size: number, by: number) => Math.max(1, size * (by > 0 ? 1.1 : by < 0 ? 1 / 1.1 : 1));
  const moves = reframed(free(objects, 'resize'), frame => {
    const width = grow(frame.width, x);
    const height = grow(frame.height, -y);
    return {
      ...frame,
      x: frame.x - (width - frame.width) / 2,
      y: frame.y - (height - frame.height) / 2,
      width,
      height,
    };
  });
  editor.place(tr('Resize'), moves, joinsOf('grow', objects));
}

function turn(editor: ObjectEditor, objects: readonly DrawnObject[], [by]: Direction): void {
  if (by === 0) return;
  const moves = reframed(free(objects, 'turn'), frame => ({
    ...frame,
    rotation: (frame.rotation + by * 15 + 360) % 360,
  }));
  editor.place(tr('Rotate'), moves, joinsOf('turn', objects));
}
