// Which fields of a text its range shows. Somebody may have deleted columns that nobody needs, and written others between
// them: a refresh leaves both as they are.
import { attributes } from '#core/lossless/attributes.ts';
import { putChild } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';

export interface ImportedColumns {
  /** For each column of the range the place of its field in a line, from 0; nothing for one of the person's own. */
  readonly fields: readonly (number | undefined)[];
  /** So many fields had a line when it was read last. */
  readonly known: number;
}

const placesTo = (count: number): readonly number[] => Array.from({ length: count }, (_, at) => at);

/** Whether the range shows every field, and nothing else. */
export const showsText = ({ fields, known }: ImportedColumns): boolean =>
  fields.length === known && fields.every((field, at) => field === at);

/** `settings` is the query table's element, `width` the number of columns that its range has. */
export function readColumns(settings: XmlNode, width: number): ImportedColumns {
  const refresh = child(settings, 'queryTableRefresh');
  const listed = children(child(refresh, 'queryTableFields'), 'queryTableField');
  if (listed.length !== width) return { fields: placesTo(width), known: width };
  const isBound = (field: XmlNode) => booleanAttr(field, 'dataBound') !== false;
  const gone = children(child(refresh, 'queryTableDeletedFields'), 'deletedField').length;
  const known = listed.filter(isBound).length + gone;
  let next = 0;
  // Programs that number the fields otherwise have them in the order of the text.
  const areInOrder = listed.every(field => !isBound(field) || numberAttr(field, 'id', 0) <= known);
  const fields = listed.map(field => {
    if (!isBound(field)) return undefined;
    return areInOrder ? numberAttr(field, 'id', 1) - 1 : next++;
  });
  return { fields, known };
}

/** Call it within a step. */
export function storeColumns(editor: WorkbookEditor, part: string, columns: ImportedColumns): void {
  editPart(editor, part, root => {
    putChild(root, 'queryTableRefresh', !showsText(columns) && refreshElement(root, columns));
    return true;
  });
}

function refreshElement(root: LosslessNode, { fields, known }: ImportedColumns): LosslessNode {
  const make = elementMaker(root);
  let next = known + 1;
  const listed = fields.map(field =>
    make('queryTableField', field === undefined ? { id: next++, dataBound: 0 } : { id: field + 1 }),
  );
  const gone = placesTo(known).filter(place => !fields.includes(place));
  const stored = attributes(first(root, 'queryTableRefresh'));
  return make('queryTableRefresh', { ...stored, nextId: next }, [
    make('queryTableFields', { count: listed.length }, listed),
    gone.length > 0 &&
      make(
        'queryTableDeletedFields',
        { count: gone.length },
        gone.map(place => make('deletedField', { name: `Field${place + 1}` })),
      ),
  ]);
}

/** The columns after the shift; nothing where they stay. */
export function shiftedColumns(
  { fields, known }: ImportedColumns,
  range: Range,
  shift: Shift,
): ImportedColumns | undefined {
  const moved = shiftRange(range, shift);
  if (shift.axis === 'row' || !moved || moved.right - moved.left === range.right - range.left)
    return undefined;
  const next: (number | undefined)[] = Array.from({ length: moved.right - moved.left + 1 });
  for (const [at, field] of fields.entries()) {
    const place = shiftSpan(range.left + at, range.left + at, shift)?.[0];
    if (place !== undefined && place <= moved.right) next[place - moved.left] = field;
  }
  return { fields: next, known };
}
