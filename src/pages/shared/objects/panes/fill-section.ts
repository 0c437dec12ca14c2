// The format pane's fields for what fills an object.
import { choosePictureFill } from '#pages/shared/objects/commands/fill-commands.ts';
import { formatSelected } from '#pages/shared/objects/commands/look-commands.ts';
import type { DrawnObject, FillEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { transparencyOf } from './colors.ts';
import { fillFields } from './fill-fields.ts';
import { type FormatSection, shared } from './section.ts';
import { tileFields } from './tile-fields.ts';

/** `unfilled` is what an object shows without a fill of its own. */
export function fillSection(
  editor: FillEditor,
  _: readonly DrawnObject[],
  painted: readonly DrawnObject[],
  unfilled = tr('No Fill'),
): readonly FormatSection[] {
  // Gridlines and the like have nothing to fill.
  const filled = painted.filter(
    ({ kind, format }) =>
      kind !== 'line' && kind !== 'picture' && (kind !== 'chart' || format.fill !== undefined),
  );
  if (filled.length === 0) return [];
  const fields = fillFields({
    colors: editor.colors,
    step: tr('Shape Fill'),
    label: tr('Fill'),
    fill: filled[0]!.format.fill,
    type: shared(filled, ({ format }) => format.fill?.type ?? 'none') ?? '',
    unfilled,
    transparency: shared(filled, ({ format }) => transparencyOf(format.fill?.color)),
    take: (step, fill) => formatSelected(editor, step, { fill }),
    choosePicture: () => choosePictureFill(editor),
  });
  return [{ label: tr('Fill'), fields: [...fields, ...tileFields(editor, filled)] }];
}
