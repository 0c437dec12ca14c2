// Which lines of an imported range people wrote between those of the file. A refresh leaves them as they are. The format
// has no place for that: an extension tells it, which other programs pass over.
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, keepChildren, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { plainShifts, type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';

const extension = {
  uri: '{B4D7A1C6-93E2-4F58-8C0B-6A2F5D17E3B9}',
  namespace: 'urn:kestro:workbooks:own-lines',
} as const;

const heightOf = ({ top, bottom }: Range): number => bottom - top + 1;

/** Their rows, in ascending order. `settings` is the query table's element. */
export function readOwnRows(settings: XmlNode, range: Range): readonly number[] {
  const told = children(child(settings, 'extLst'), 'ext').flatMap(each => child(each, 'ownLines') ?? [])[0];
  // Another program that moved lines didn't count them here.
  if (!told || numberAttr(told, 'of') !== heightOf(range)) return [];
  return attr(told, 'places', '')
    .split(' ')
    .flatMap(span => {
      const [from, to = from] = span.split('-').map(Number);
      return Array.from({ length: to - from + 1 }, (_, at) => range.top + from + at);
    });
}

/** Call it within a step. */
export function storeOwnRows(
  editor: WorkbookEditor,
  part: string,
  range: Range,
  rows: readonly number[],
): void {
  editPart(editor, part, root => {
    const list = first(root, 'extLst');
    const isKnown = list !== undefined && elements(list, 'ext').some(each => first(each, 'ownLines'));
    if (!isKnown && rows.length === 0) return false;
    if (list && isKnown) {
      keepChildren(opened(list), each => first(each, 'ownLines') === undefined);
      if (elements(list).length === 0) removeChildren(root, 'extLst');
    }
    if (rows.length === 0) return true;
    const { uri, namespace } = extension;
    const places = spansOf(rows.map(row => row - range.top));
    const told = create('kesl:ownLines', { 'xmlns:kesl': namespace, of: heightOf(range), places });
    opened(ensureChild(root, 'extLst')).children.push(create(sameNamespace(root, 'ext'), { uri }, [told]));
    return true;
  });
}

function spansOf(places: readonly number[]): string {
  const spans: { readonly from: number; to: number }[] = [];
  for (const place of places) {
    const last = spans.at(-1);
    if (last?.to === place - 1) last.to = place;
    else spans.push({ from: place, to: place });
  }
  return spans.map(({ from, to }) => (from === to ? `${from}` : `${from}-${to}`)).join(' ');
}

/** The rows after the shift, with those that it brings between the lines of the range. */
export function shiftedOwnRows(rows: readonly number[], range: Range, shift: Shift): readonly number[] {
  const moved = shiftRange(range, shift);
  if (!moved || moved === range || shift.axis === 'column') return rows;
  let own = rows;
  for (const plain of plainShifts(shift)) {
    const come = plain.count > 0 ? newRows(plain, range, new Set(own)) : [];
    own = [...own.flatMap(row => shiftSpan(row, row, plain)?.[0] ?? []), ...come];
  }
  return own.filter(row => row >= moved.top && row <= moved.bottom).sort((one, other) => one - other);
}

/** A line of the file that is only moved stays one. */
function newRows({ at, count, coming }: Shift, { top, bottom }: Range, own: ReadonlySet<number>): number[] {
  const isOwn = (place: number) => {
    const from = coming && coming.from + place;
    return from === undefined || from < top || from > bottom || own.has(from);
  };
  return Array.from({ length: count }, (_, place) => place)
    .filter(isOwn)
    .map(place => at + place);
}
