// Height and width of the selected objects, as the ribbon and the format pane set them.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { lengthText, readLength } from '#pages/shared/settings/lengths.ts';
import { reframed } from '#shapes/place/arranged.ts';
import { tr } from '#types/tr.ts';

export type Side = 'width' | 'height';

export const sizeCommandIds = ['object.height', 'object.width'];

/** The same length on all of them; nothing where they differ. */
export function commonLength(
  objects: readonly DrawnObject[],
  key: 'x' | 'y' | 'width' | 'height',
): number | undefined {
  const [first, ...others] = objects.map(({ frame }) => frame[key]);
  return first !== undefined && others.every(each => Math.abs(each - first) < 0.05) ? first : undefined;
}

/** In points: as large as other programs make an object. */
export const longest = 169 * 72;

/** Gives each its own upper left corner again; what keeps its proportion grows on the other side too. */
export function setLength(editor: ObjectEditor, side: Side, points: number): void {
  const length = Math.min(points, longest);
  const selected = editor.selected().filter(({ locks }) => !locks?.resize);
  const moves = new Map(
    selected.flatMap(object => [
      ...reframed([object], frame => {
        const other = side === 'width' ? 'height' : 'width';
        const scale = object.format.aspectRatioLocked && frame[side] > 0 ? length / frame[side] : 1;
        return { ...frame, [side]: length, [other]: frame[other] * scale };
      }),
    ]),
  );
  editor.place(tr('Resize'), moves);
}

const size = (side: Side, label: string): CommandRow<{ readonly editor: ObjectEditor }> => ({
  id: `object.${side}`,
  label,
  now({ editor }) {
    const points = commonLength(editor.selected(), side);
    return { value: points === undefined ? '' : lengthText(points) };
  },
  run({ editor }, text = '') {
    const typed = readLength(text);
    if (typed !== undefined && typed > 0) setLength(editor, side, typed);
  },
});

export const sizeTable = commandTable(
  (editor: ObjectEditor) => ({
    editor,
    enabled: !editor.readOnly && editor.selected().some(({ locks }) => !locks?.resize),
  }),
  [size('height', tr('Height')), size('width', tr('Width'))],
);
