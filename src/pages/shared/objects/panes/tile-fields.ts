// The format pane's fields for the picture that fills a shape: whether it is repeated, and how.
import type { PictureTile, RectAlignment } from '#drawing/model/paint.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import type { DrawnObject, FillEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { type FormatField, formatField } from './section.ts';

/**
 * Stands in where the first object has no tile of its own, and is what gets written when tiling is
 * then turned on. Scales are fractions, so 1 is shown as 100 %; offsets are in EMU.
 */
const usual: PictureTile = { tx: 0, ty: 0, sx: 1, sy: 1, flip: 'none', algn: 'tl' };

const corners: readonly (readonly [RectAlignment, string])[] = [
  ['tl', tr('Top Left ¦corner')],
  ['t', tr('Top')],
  ['tr', tr('Top Right ¦corner')],
  ['l', tr('Left')],
  ['ctr', tr('Middle')],
  ['r', tr('Right')],
  ['bl', tr('Bottom Left ¦corner')],
  ['b', tr('Bottom')],
  ['br', tr('Bottom Right ¦corner')],
];

const mirrors: readonly (readonly [PictureTile['flip'], string])[] = [
  ['none', tr('None')],
  ['x', tr('Horizontally')],
  ['y', tr('Vertically')],
  ['xy', tr('Both Ways')],
];

/** Nothing unless all are filled with pictures. */
export function tileFields(editor: FillEditor, filled: readonly DrawnObject[]): readonly FormatField[] {
  // One chart or one other fill among the objects hides all these fields. The list must hold at
  // least one object: an empty one passes this test, and the next line reads its first element.
  if (filled.some(({ kind, format }) => kind === 'chart' || format.fill?.type !== 'picture')) return [];
  // The fields show the first object's tile only, whatever the others have.
  const { imageTileMode: mode, imageTile = usual } = filled[0]!.format.fill!;
  const ids = filled.map(({ id }) => id);
  // Writes a whole tile to every object, so changing just the offset also gives the others the
  // first one's scale, alignment and mirroring. Null ends the tiling.
  const take = (tile: PictureTile | null) => editor.format(tr('Picture Fill'), ids, { imageTile: tile });
  const number = (key: 'tx' | 'ty' | 'sx' | 'sy', label: string, unit: '%' | 'pt') => {
    const scale = unit === '%' ? 0.01 : emuPerPoint;
    // Turns the stored number into the shown unit, with two decimals: a scale of 0.33333 is shown
    // as 33.33, and typing 50 stores 50 * 0.01 = 0.5. The limits of the field count in the shown
    // unit too.
    const value = Math.round((imageTile[key] / scale) * 100) / 100;
    return formatField<number>(
      { id: `tile-${key}`, label, kind: 'number', unit, value, least: unit === '%' ? 1 : -1584, most: 1584 },
      typed => take({ ...imageTile, [key]: typed * scale }),
    );
  };
  return [
    formatField<boolean>(
      { id: 'tiles', label: tr('Tile Picture as Texture'), kind: 'switch', value: mode === 'tile' },
      on => take(on ? imageTile : null),
    ),
    ...(mode === 'tile'
      ? [
          number('sx', tr('Scale Across'), '%'),
          number('sy', tr('Scale Down'), '%'),
          number('tx', tr('Offset to the Right'), 'pt'),
          number('ty', tr('Offset Down'), 'pt'),
          formatField<RectAlignment>(
            {
              id: 'tileFrom',
              label: tr('Alignment'),
              kind: 'choice',
              value: imageTile.algn,
              choices: choicesOf(corners),
            },
            algn => take({ ...imageTile, algn }),
          ),
          formatField<PictureTile['flip']>(
            {
              id: 'tileMirror',
              label: tr('Mirror ¦tiles'),
              kind: 'choice',
              value: imageTile.flip,
              choices: choicesOf(mirrors),
            },
            flip => take({ ...imageTile, flip }),
          ),
        ]
      : []),
  ];
}
