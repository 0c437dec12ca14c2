// Keys that lead from one cell of a table to another.
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { PlacedLine } from '#text/model/text-layout.ts';
import { caretAt, isCaret, wholeText } from './text-range.ts';
import { type CellPlace, linesOf } from './text-target.ts';
import type { OpenText } from './text-typing.ts';

/** The cells that show, in reading order. */
function cellsOf({ shape }: OpenText): readonly CellPlace[] {
  // A shape without a table gives an empty list, so no key finds a neighbor in it.
  const rows = shape.tableData?.rowData ?? [];
  // Merged cells are left out, but `row` and `column` stay their places in the table's data, so
  // the columns of a row may have gaps.
  return rows.flatMap(({ cells }, row) =>
    cells.flatMap((cell, column) => (cell.isMerged ? [] : [{ row, column }])),
  );
}

const isSame = (one: CellPlace, other: CellPlace | undefined): boolean =>
  one.row === other?.row && one.column === other.column;

/** Tab leads to the next cell and selects its text; behind the last one it begins a row. */
function toNext(view: SlideRooms, open: OpenText, by: 1 | -1): void {
  const cells = cellsOf(open);
  // Shift+Tab in the first cell asks for index -1 and Tab in the last one for the length of the
  // list: both give `undefined`.
  const next = cells[cells.findIndex(cell => isSame(cell, open.cell)) + by];
  const { shape } = open;
  if (next) {
    view.select({ shapes: [shape.id], cell: next, text: wholeText(linesOf({ shape, cell: next })) });
    return;
  }
  // Only Tab begins a row; Shift+Tab in the first cell changes nothing.
  if (by > 0) void view.keepKeysFor(beginRow(view, shape));
}

async function beginRow(view: SlideRooms, shape: SlideShape): Promise<void> {
  // Counted before the command runs: a table of 3 rows gives 3, the index that only an added row
  // can have.
  const row = shape.tableData!.rowData.length;
  await view.runCommand('table.rowBelow');
  // `shape` dates from before the command, so the shape is looked up again by its id to see the
  // new row.
  const grown = view.slide?.shapes.find(({ id }) => id === shape.id);
  if (grown?.tableData?.rowData[row]) view.openText({ shape: grown, cell: { row, column: 0 } });
}

/** `true` when the key leads out of the open cell. */
export function pressCellKey(view: SlideRooms, open: OpenText, event: KeyboardEvent): boolean {
  const { cell, range, lines, placed, shape } = open;
  if (!cell || event.altKey) return false;
  // This comes before the check of the modifiers below, which would turn Shift+Tab away. Tab also
  // works while text is selected; the arrows need a bare caret.
  if (event.key === 'Tab' && !event.ctrlKey) {
    toNext(view, open, event.shiftKey ? -1 : 1);
    return true;
  }
  if (event.shiftKey || event.ctrlKey || event.metaKey || !isCaret(range)) return false;
  const { paragraph, offset } = range.focus;
  // These are lines as laid out, not paragraphs: in a paragraph that wraps, ArrowUp leaves the
  // cell only from its first line.
  const [first, last] = [placed.layout.lines[0], placed.layout.lines.at(-1)];
  const isOn = (line: PlacedLine | undefined) =>
    line?.paragraph === paragraph && offset >= line.line.start && offset <= line.line.end;
  const isAtStart = paragraph === 0 && offset === 0;
  const isAtEnd = paragraph === lines.length - 1 && offset === lines.at(-1)!.text.length;
  const cells = cellsOf(open);
  const at = cells.findIndex(each => isSame(each, cell));
  const beside = (by: number) =>
    cells.find(each => each.column === cell.column && each.row === cell.row + by);
  // `false`, `undefined` and a key without an entry all mean that the key stays in the cell. Left
  // and right follow the reading order, so ArrowRight at the end of a row leads to the row below;
  // up and down need a cell that shows in the same column of the very next row.
  const leaves: Readonly<Record<string, CellPlace | false | undefined>> = {
    ArrowUp: isOn(first) && beside(-1),
    ArrowDown: isOn(last) && beside(1),
    ArrowLeft: isAtStart && cells[at - 1],
    ArrowRight: isAtEnd && cells[at + 1],
  };
  const next = leaves[event.key];
  if (!next) return false;
  const { anchor, focus } = wholeText(linesOf({ shape, cell: next }));
  // The caret enters at the near side: going back at the focus of the whole text, going on at its
  // anchor.
  const goesBack = event.key === 'ArrowLeft' || event.key === 'ArrowUp';
  view.select({ shapes: [shape.id], cell: next, text: caretAt(goesBack ? focus : anchor) });
  return true;
}
