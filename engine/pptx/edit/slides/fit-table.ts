// Keeps tables in their placeholders when these stand elsewhere: as wide as there is room, and as high as their text.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, idOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { resizeTable } from '#pptx/edit/tables/table-size.ts';
import { isPlaced, writeBox } from '#shapes/place/write-box.ts';
import { isNear, placeIn, roomOf } from './fit-picture.ts';

export interface HeldTable {
  readonly id: string;
  /** It is as wide as its placeholder. */
  readonly fills: boolean;
}

/** The tables that begin where their placeholders do: nobody has moved them from there. */
export function heldTables(scope: EditScope, slide: string): readonly HeldTable[] {
  const text = scope.text(slide);
  const frames = walk(parseLossless(text), 'graphicFrame');
  const tables = frames.filter(
    frame => walk(frame, 'tbl').length > 0 && placeholderOf(frame) && isPlaced(frame),
  );
  return tables.flatMap(frame => {
    const [own, room] = [placeIn(scope, slide, text, idOf(frame)), roomOf(scope, slide, idOf(frame))];
    const isThere = isNear(own.x, room.x) && isNear(own.y, room.y);
    return isThere ? [{ id: idOf(frame), fills: isNear(own.cx, room.cx) }] : [];
  });
}

export function fitTable(scope: EditScope, slide: string, { id, fills }: HeldTable): void {
  const room = roomOf(scope, slide, id);
  if (room.cx <= 0) return;
  const own = placeIn(scope, slide, scope.text(slide), id);
  editShape(scope, slide, id, frame => {
    const table = walk(frame, 'tbl')[0]!;
    writeBox(frame, { ...own, x: room.x, y: room.y });
    if (!fills && own.cx <= room.cx) return;
    const columns = elements(first(table, 'tblGrid') ?? table, 'gridCol');
    const columnWidths = columns.map(column => (Number(attribute(column, 'w')) * room.cx) / own.cx);
    resizeTable(table, frame, { columnWidths }, 'emu');
  });
}
