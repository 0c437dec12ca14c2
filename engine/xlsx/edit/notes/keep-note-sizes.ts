// The boxes of notes name the cells under their corners, and stay as large as they were when those change their sizes.
import {
  anchorBox,
  anchorForBox,
  anchorPattern,
  anchorText,
  parseAnchor,
  shapePattern,
} from '#xlsx/edit/older-shapes/shape-anchor.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type SheetGeometry, sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Call it at the end of a step. `digit` is the width of the Normal font's digits in pixels. */
export function keepNoteSizes(step: WorkbookStep, before: Workbook, digit = usualDigit): void {
  const source = step.book.package;
  for (const sheet of step.book.sheets) {
    const then = before.sheets.find(each => each.id === sheet.id);
    if (!then || !isResized(then, sheet) || !source.has(sheet.part)) continue;
    const drawings = source
      .relationships(sheet.part)
      .filter(({ type, target }) => type.endsWith('/vmlDrawing') && source.has(target));
    if (drawings.length === 0) continue;
    const [old, current] = [sheetGeometry(then, digit), sheetGeometry(sheet, digit)];
    for (const { target } of drawings) {
      const text = new TextDecoder().decode(source.partPeek(target));
      const written = text.replace(shapePattern, shape => keptShape(shape, old, current));
      if (written !== text) step.replacePart(target, new TextEncoder().encode(written));
    }
  }
}

/** Lines that are hidden make a box smaller, and give it its size back when they show. */
function isResized(then: Sheet, now: Sheet): boolean {
  if (then.shifts !== now.shifts) return false;
  if (then.hiddenRows.size !== now.hiddenRows.size) return false;
  if (then.hiddenColumns.size !== now.hiddenColumns.size) return false;
  return (
    then.rowHeights !== now.rowHeights ||
    then.columnWidths !== now.columnWidths ||
    then.defaultRowHeight !== now.defaultRowHeight
  );
}

/** Some of these drawings aren't well-formed, so that they are changed as text. */
function keptShape(shape: string, old: SheetGeometry, current: SheetGeometry): string {
  if (!/ObjectType="Note"/.test(shape) || !/<x:SizeWithCells/.test(shape)) return shape;
  return shape.replace(anchorPattern, (whole, open: string, numbers: string, close: string) => {
    const anchor = parseAnchor(numbers);
    if (!anchor) return whole;
    const { width, height } = anchorBox(anchor, old);
    const kept = anchorForBox(current, { ...anchorBox(anchor, current), width, height });
    const { right, rightOffset, bottom, bottomOffset } = kept;
    const written = anchorText({ ...anchor, right, rightOffset, bottom, bottomOffset });
    return written === anchorText(anchor) ? whole : open + written + close;
  });
}
