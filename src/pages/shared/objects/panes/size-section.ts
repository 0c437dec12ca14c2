// The format pane's fields for size, place and turn.
import { commonLength, longest, setLength } from '#pages/shared/objects/commands/size-commands.ts';
import { reframed } from '#shapes/place/arranged.ts';
import { tr } from '#types/tr.ts';
import { formatField, type SectionMaker, shared } from './section.ts';

/**
 * In points, 72 to the inch. It bounds a place on both sides, as objects may lie left of or above
 * the origin.
 */
const farthest = 100 * 72;

export const sizeSection: SectionMaker = (editor, selected) => {
  // One object that is locked against something takes the fields for it away from the whole
  // selection.
  const isFree = (lock: 'resize' | 'move' | 'turn') => selected.every(({ locks }) => !locks?.[lock]);
  const length = (side: 'width' | 'height', label: string) =>
    formatField<number>(
      { id: side, label, kind: 'length', value: commonLength(selected, side), least: 0.1, most: longest },
      points => setLength(editor, side, points),
    );
  // The typed value replaces one coordinate of each frame; the other coordinate, the size and the
  // rotation stay.
  const place = (along: 'x' | 'y', label: string) =>
    formatField<number>(
      {
        id: along,
        label,
        kind: 'length',
        value: commonLength(selected, along),
        least: -farthest,
        most: farthest,
      },
      at =>
        editor.place(
          tr('Move'),
          reframed(selected, frame => ({ ...frame, [along]: at })),
        ),
    );
  // Adding 360 once is enough, because nothing below -360 is accepted: -90 becomes 270, and both
  // 360 and -360 become 0.
  const turn = formatField<number>(
    {
      id: 'rotation',
      label: tr('Rotation'),
      kind: 'number',
      unit: '°',
      value: shared(selected, ({ frame }) => frame.rotation),
      least: -360,
      most: 360,
    },
    degrees =>
      editor.place(
        tr('Rotate'),
        reframed(selected, frame => ({ ...frame, rotation: (degrees + 360) % 360 })),
      ),
  );
  // On only if every selected object has its ratio locked; a missing value counts as off.
  const ratio = formatField<boolean>(
    {
      id: 'ratio',
      label: tr('Lock Aspect Ratio'),
      kind: 'switch',
      value: selected.every(({ format }) => format.aspectRatioLocked === true),
    },
    on =>
      editor.format(
        tr('Lock Aspect Ratio'),
        selected.map(({ id }) => id),
        { aspectRatioLocked: on },
      ),
  );
  // The ratio switch depends on no lock, so the section is never without a field.
  return [
    {
      label: tr('Size and Position'),
      fields: [
        ...(isFree('resize') ? [length('height', tr('Height')), length('width', tr('Width'))] : []),
        ...(isFree('move') ? [place('x', tr('From Left')), place('y', tr('From Top'))] : []),
        ...(isFree('turn') ? [turn] : []),
        ratio,
      ],
    },
  ];
};
