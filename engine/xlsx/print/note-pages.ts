// The notes and comments of a sheet, set out on pages that follow those of its cells.
import { type TextPiece, type WrappedLine, wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import { blockOf, placeBlock } from '#xlsx/grid/text/text-block.ts';
import { columnName } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type SheetNote, sheetNotes } from '#xlsx/read/notes.ts';
import type { PageSetup } from './page-setup.ts';

/** Each page from the corner within its margins. Only the notes of printed cells are there, row by row. */
export function notePages(
  book: Workbook,
  sheet: Sheet,
  { paper, margins, printArea }: PageSetup,
  measure: TextMeasurer,
): readonly (readonly Primitive[])[] {
  // No print area means that the whole sheet is printed, and so every note. The edges of an area
  // belong to it.
  const isPrinted = ({ row, column }: SheetNote) =>
    printArea.length === 0 ||
    printArea.some(
      area => row >= area.top && row <= area.bottom && column >= area.left && column <= area.right,
    );
  const notes = [...sheetNotes(book, sheet).values()]
    .filter(isPrinted)
    .sort((one, other) => one.row - other.row || one.column - other.column);
  // At least one point, so that wide margins do not hand a width of zero or less to the wrapping.
  const width = Math.max(paper.width - margins.left - margins.right, 1);
  const height = paper.height - margins.top - margins.bottom;
  // A tab moves on by 36 points from where it stands, not to fixed stops.
  const limits = { first: 0, others: 0, tab: (x: number) => x + 36 };
  // The lines of all notes form one list, so a note may begin on one page and end on the next.
  const lines = notes.flatMap(note => wrapRuns(textOf(note, book.normalFont), width, limits, measure));
  const place = { left: 0, right: width, top: 0, side: 'left', wholeUnits: false } as const;
  return cutLines(lines, height).map(page => placeBlock(blockOf(page), place, measure));
}

/** Every page gets at least one line. */
function cutLines(lines: readonly WrappedLine[], height: number): readonly (readonly WrappedLine[])[] {
  const pages: WrappedLine[][] = [];
  // Starting at infinity makes the first line open a page, so `pages.at(-1)` exists below. Without
  // lines there are no pages.
  let taken = Number.POSITIVE_INFINITY;
  for (const line of lines) {
    const own = line.ascent + line.descent;
    // With a height of 30 and lines of 12, two fit and the third would reach 36, so it begins a
    // new page. A line higher than the page gets one to itself instead of being lost.
    if (taken + own > height) {
      pages.push([]);
      taken = 0;
    }
    pages.at(-1)!.push(line);
    taken += own;
  }
  return pages;
}

/** Its cell, then what is written, and an empty line behind it. */
function textOf({ row, column, entries, threaded }: SheetNote, font: CellFont): readonly TextPiece[] {
  // The label and the text differ in boldness alone; whether the book's font is bold itself does
  // not matter.
  const [normal, bold] = [false, true].map(isBold => sceneFont({ ...font, bold: isBold }, pointsPerPixel));
  // All line ends become "\n" and outer blanks go, so that exactly one line end closes each part.
  const part = (label: string, text: string): readonly TextPiece[] => [
    { text: `${label} `, font: bold },
    { text: `${text.replace(/\r\n?/g, '\n').trim()}\n`, font: normal },
  ];
  // The first entry is a comment or a note, later ones are replies. Authors are added in threads
  // only, as in "Comment: Author: text"; a plain note shows its text as it stands.
  return [
    ...part(tr('Cell:'), `${columnName(column)}${row}`),
    ...entries.flatMap(({ author, text }, at) =>
      part(
        at > 0 ? tr('Reply:') : threaded ? tr('Comment:') : tr('Note:'),
        threaded && author ? `${author}: ${text}` : text,
      ),
    ),
  ];
}
