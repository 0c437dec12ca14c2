// Pictures, charts, notes and controls go with the cells below them when rows or columns come and go.
import { attribute } from '#core/lossless/attributes.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { anchorPattern, shapePattern } from '#xlsx/edit/older-shapes/shape-anchor.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { landingLine, type Shift, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Moves what lies over the sheet's cells. The sheet's own markup holds anchors too: see `shiftAnchors`. */
export function shiftObjects(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  const source = editor.book.package;
  if (!source.has(sheet.part)) return;
  for (const { type, target, external } of source.relationships(sheet.part)) {
    if (external || !source.has(target)) continue;
    if (type.endsWith('/drawing') && !shift.band) editPart(editor, target, root => shiftAnchors(root, shift));
    if (type.endsWith('/vmlDrawing')) shiftNotes(editor, target, shift);
  }
}

/** Moves the anchors in a tree; whether any changed. Only whole lines take objects along. */
export function shiftAnchors(root: LosslessNode, shift: Shift): boolean {
  if (shift.band) return false;
  let changed = false;
  const anchors = ['twoCellAnchor', 'oneCellAnchor', 'anchor'].flatMap(name => walk(root, name));
  for (const anchor of anchors) {
    if (attribute(anchor, 'editAs') === 'absolute') continue;
    for (const end of ['from', 'to']) {
      const marker = first(anchor, end);
      if (marker && shiftMarker(marker, shift)) changed = true;
    }
  }
  return changed;
}

/** A marker in a deleted line goes to where that line was. */
function shiftMarker(marker: LosslessNode, shift: Shift): boolean {
  const name = shift.axis === 'row' ? 'row' : 'col';
  const element = first(marker, name);
  const line = Number(textContent(element)) + 1;
  const moved = shiftSpan(line, line, shift)?.[0];
  if (!element || moved === line) return false;
  element.children = [escapeText(String(landingLine(line, shift) - 1))];
  const offset = first(marker, `${name}Off`);
  if (moved === undefined && offset) offset.children = ['0'];
  return true;
}

/** Old drawings aren't always well-formed, so that they are changed as text. */
function shiftNotes(editor: WorkbookEditor, part: string, shift: Shift): void {
  const text = new TextDecoder().decode(editor.book.package.partPeek(part));
  const written = text.replace(shapePattern, markup => shiftedShape(markup, shift));
  if (written !== text) editor.replacePart(part, new TextEncoder().encode(written));
}

function shiftedShape(markup: string, shift: Shift): string {
  const byRow = shift.axis === 'row';
  const placeIn = (name: string) => Number(new RegExp(`<x:${name}>\\s*(\\d+)`).exec(markup)?.[1] ?? -1) + 1;
  const [row, column] = [placeIn('Row'), placeIn('Column')];
  const isNote = row > 0 && column > 0;
  const cross = byRow ? column : row;
  if (shift.band && (!isNote || cross < shift.band.start || cross > shift.band.end)) return markup;
  const line = byRow ? row : column;
  const moved = isNote ? shiftSpan(line, line, shift)?.[0] : undefined;
  // The note's text goes with its cell.
  if (isNote && moved === undefined) return '';
  const by = isNote ? moved! - line : undefined;
  const name = byRow ? 'Row' : 'Column';
  return markup
    .replace(new RegExp(`(<x:${name}>)\\s*\\d+`), (_, open: string) => `${open}${moved! - 1}`)
    .replace(anchorPattern, (whole, open: string, numbers: string, close: string) => {
      const values = numbers.split(',').map(Number);
      // Left column, its offset, top row, its offset, and the same for right and bottom.
      const placed = values.map((value, at) => {
        if (at % 4 !== (byRow ? 2 : 0)) return value;
        const lineThere = value + 1;
        const now = by === undefined ? landingLine(lineThere, shift) : lineThere + by;
        return Math.max(now - 1, 0);
      });
      const isSame = placed.every((value, at) => value === values[at]);
      return isSame ? whole : `${open}${placed.join(', ')}${close}`;
    });
}
