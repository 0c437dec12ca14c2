// Pictures that lie on a single row or column go along when it is sorted.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { emuPerPixel, numberIn, placeOf, setPlace } from './anchors/keep-places.ts';

/** A pixel: what was made as high as its row may reach that far beyond it. */
const tolerance = emuPerPixel;

/**
 * `newLine` tells where a line goes, if it does. What shall not move with cells stays, and so does what begins beside the
 * range or reaches over several lines. Call it within a step.
 */
export function sortObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  newLine: (line: number) => number | undefined,
  isAcross: boolean,
): void {
  const sheet = editor.sheet(ref);
  const { package: source } = editor.book;
  const part = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
  if (!part || !source.has(part)) return;
  const [line, cross] = isAcross ? (['col', 'row'] as const) : (['row', 'col'] as const);
  const [least, most] = isAcross ? [range.top, range.bottom] : [range.left, range.right];
  const geometry = sheetGeometry(sheet, editor.options.digitWidth ?? usualDigit);
  const lines = isAcross ? geometry.columns : geometry.rows;
  /** Where it goes; nothing for what stays. */
  const targetOf = (anchor: LosslessNode): number | undefined => {
    const from = first(anchor, 'from');
    if (!from || attribute(anchor, 'editAs') === 'absolute') return undefined;
    const [at, beside] = [numberIn(from, line) + 1, numberIn(from, cross) + 1];
    const target = newLine(at);
    if (target === undefined || target === at || beside < least || beside > most) return undefined;
    const end = placeOf(from, line, lines) + sizeOf(anchor);
    return end <= (lines.start(at) + lines.size(at)) * emuPerPixel + tolerance ? target : undefined;
  };
  const sizeOf = (anchor: LosslessNode): number => {
    const to = first(anchor, 'to');
    if (to) return placeOf(to, line, lines) - placeOf(first(anchor, 'from')!, line, lines);
    return Number(attribute(first(anchor, 'ext'), isAcross ? 'cx' : 'cy')) || 0;
  };
  changeParts(editor, parts => {
    const anchorsIn = (root: LosslessNode) =>
      ['twoCellAnchor', 'oneCellAnchor'].flatMap(name => walk(root, name));
    const moves = anchorsIn(parts.read(part)).map(targetOf);
    if (moves.every(target => target === undefined)) return;
    for (const [index, anchor] of anchorsIn(parts.write(part)).entries()) {
      const target = moves[index];
      if (target === undefined) continue;
      const [from, to, size] = [first(anchor, 'from')!, first(anchor, 'to'), sizeOf(anchor)];
      const begin = lines.start(target) * emuPerPixel + numberIn(from, `${line}Off`);
      setPlace(from, line, lines, begin);
      if (to) setPlace(to, line, lines, begin + size);
    }
  });
}
