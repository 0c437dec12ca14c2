// The edits of pictures and shapes. An object is meant by its name, as the Selection Pane shows it.
import { record } from '#core/checks/list-checks.ts';
import { requireString } from '#core/checks/value-checks.ts';
import { requirePreset } from '#drawing/geometry/preset-shapes.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { formatObjects } from './format-objects.ts';
import { insertObject } from './new-object.ts';
import { geometryOf, idNamed } from './object-named.ts';
import { linkShapeText, typeIntoShape } from './text/text-commands.ts';

export const objectKinds = {
  insert_shape: kind<{ readonly preset: string }>({
    fields: { preset: requirePreset },
    help: 'Puts a shape over the cells. `preset`: rect, ellipse, rightArrow …',
    step: () => tr('Insert Shape'),
    run(editor, { sheet, ranges: [range] }, { preset }) {
      const geometry = geometryOf(editor, sheet);
      const { columns, rows } = geometry;
      const { top, left, bottom, right } = range!;
      const [x, y] = [columns.start(left), rows.start(top)];
      const [width, height] = [columns.start(right + 1) - x, rows.start(bottom + 1) - y];
      const shape = { kind: 'shape', preset, label: tr('Shape'), box: { x, y, width, height } } as const;
      insertObject(editor, sheet, tr('Insert Shape'), shape, geometry);
    },
  }),
  format_object: kind<{ readonly object: string; readonly change: FormatChange }>({
    fields: { object: requireString, change: record(formatChecks) },
    help: 'Changes how a picture or shape looks, by its name: `change` may hold fill ({ type: solid, color }), outline ({ color, widthPt, dashStyle }), autoShapeType, altText, widthPt, heightPt, rotation and more.',
    step: () => tr('Format Object'),
    run(editor, { sheet }, { object, change }) {
      const geometry = geometryOf(editor, sheet);
      formatObjects(editor, sheet, [idNamed(editor, sheet, geometry, object)], change, geometry);
    },
    anywhere: always,
  }),
  set_object_text: kind<{ readonly object: string; readonly text: string }>({
    fields: { object: requireString, text: requireString },
    help: 'Writes the text of a shape or text box, by its name. A text such as =A1 shows that of the cell.',
    step: () => tr('Edit Text'),
    run(editor, { sheet }, { object, text }) {
      const id = idNamed(editor, sheet, geometryOf(editor, sheet), object);
      if (text.startsWith('=')) linkShapeText(editor, sheet, id, text);
      else typeIntoShape(editor, sheet, id, text);
    },
    anywhere: always,
  }),
};
