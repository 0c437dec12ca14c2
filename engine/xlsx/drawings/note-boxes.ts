// The notes of a worksheet as boxes over its cells, each with a line to the cell that it belongs to.
import { wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Box, Primitive } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import { blockOf, placeBlock } from '#xlsx/grid/text/text-block.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Sheet, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type NoteEdge, type NoteShape, noteShapes } from '#xlsx/read/note-shapes.ts';
import { noteKey, type SheetNote, sheetNotes } from '#xlsx/read/notes.ts';
import type { ObjectsOptions } from './shown-object.ts';

/** What notes get that don't say where they stand. */
const usualSize = { width: 108, height: 59 };
const usualFill = '#FFFFE1';
const padding = 3;
const plain = { family: 'Tahoma', size: 9 };

/**
 * Whether the note shows all the time, or would with `all` notes. Comments have no box, and notes of hidden cells are
 * hidden with them.
 */
export function hasBox({ package: source }: Workbook, sheet: Sheet, note: SheetNote, all: boolean): boolean {
  const { row, column, threaded } = note;
  if (threaded || sheetRowHidden(sheet, row) || sheetColumnHidden(sheet, column)) return false;
  return all || noteShapes(source, sheet).get(noteKey(row, column))?.shown === true;
}

/** The notes that show all the time, with what the file tells of their boxes; with `all`, every note. */
export const shownNotes = (
  book: Workbook,
  sheet: Sheet,
  all: boolean,
): readonly { readonly note: SheetNote; readonly shape: NoteShape | undefined }[] =>
  [...sheetNotes(book, sheet).values()]
    .filter(note => hasBox(book, sheet, note, all))
    .map(note => ({ note, shape: noteShapes(book.package, sheet).get(noteKey(note.row, note.column)) }));

/** The same notes, drawn. Lengths are points. */
export function noteBoxes(
  book: Workbook,
  sheet: Sheet,
  all: boolean,
  options: ObjectsOptions,
): readonly { readonly box: Box; readonly primitives: readonly Primitive[] }[] {
  return shownNotes(book, sheet, all).map(({ note, shape }) => drawnNote(note, shape, options));
}

type Places = Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>;

const cornerOf = ({ row, column }: Position, { geometry: { columns, rows }, pointsPerUnit }: Places) => ({
  x: (columns.start(column) + columns.size(column)) * pointsPerUnit,
  y: rows.start(row) * pointsPerUnit,
});

/** Where the box of a cell's note lies on the sheet, in points; a cell without a note tells where it would. */
export function boxOfNote(cell: Position, shape: NoteShape | undefined, options: Places): Box {
  const corner = cornerOf(cell, options);
  return placeOf(shape, options) ?? { x: corner.x + 9, y: Math.max(corner.y - 6, 1), ...usualSize };
}

function drawnNote(note: SheetNote, shape: NoteShape | undefined, options: ObjectsOptions) {
  const { measure } = options;
  const corner = cornerOf(note, options);
  const box = boxOfNote(note, shape, options);
  const inside = box.width - 2 * padding;
  const lines = wrapRuns(textOf(note), inside, { first: 0, others: 0, tab: x => x + 36 }, measure);
  const place = {
    left: box.x + padding,
    right: box.x + box.width - padding,
    top: box.y + padding,
    side: 'left',
    wholeUnits: false,
  } as const;
  const primitives: Primitive[] = [
    { kind: 'line', x1: corner.x, y1: corner.y, x2: box.x, y2: box.y, color: '#000000', width: 0.75 },
    { kind: 'rect', ...box, fill: shape?.fill ?? usualFill, stroke: '#000000', strokeWidth: 0.75 },
    ...placeBlock(blockOf(lines), place, measure).map(text => ({ ...text, clip: box })),
  ];
  return { box, primitives };
}

/** In the looks that the file tells; a note without any is plain. */
function textOf({ entries: [{ text, runs }] }: SheetNote) {
  if (!runs) return [{ text: text.trim(), font: sceneFont(plain, pointsPerPixel) }];
  return runs
    .filter(run => run.text !== '')
    .map(({ text: written, family = plain.family, size = plain.size, ...look }) => ({
      text: written,
      font: sceneFont({ family, size, ...look }, pointsPerPixel),
    }));
}

function placeOf(shape: NoteShape | undefined, options: Places): Box | undefined {
  const box = shape?.edges && edgesBox(shape.edges, options);
  return box && box.width > 2 * padding && box.height > 0 ? box : undefined;
}

/** Where something lies that names its edges by lines. */
export function edgesBox(
  { left, top, right, bottom }: NonNullable<NoteShape['edges']>,
  { geometry, pointsPerUnit }: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): Box {
  const along = (lines: typeof geometry.columns, { line, offset }: NoteEdge) => {
    const at = Math.min(line, lines.last + 1);
    const within = at > lines.last ? 0 : Math.min(offset * pointsPerPixel, lines.size(at) * pointsPerUnit);
    return lines.start(at) * pointsPerUnit + within;
  };
  const [x, y] = [along(geometry.columns, left), along(geometry.rows, top)];
  return { x, y, width: along(geometry.columns, right) - x, height: along(geometry.rows, bottom) - y };
}
