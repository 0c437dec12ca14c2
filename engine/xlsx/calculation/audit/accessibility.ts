// What makes a workbook hard to use for people who listen to it, or who see little.

import { type Paced, pauseEvery, portion } from '#core/bytes/paced.ts';
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, childElements, descendants } from '#core/xml/node.ts';
import { contrastRatio } from '#drawing/colors/luminance.ts';
import { cellAddress, type Position, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readingSheet } from '#xlsx/read/sheet.ts';

export type AccessibilityRule = 'altText' | 'headerRow' | 'merged' | 'sheetName' | 'contrast';

export interface AccessibilityIssue {
  readonly rule: AccessibilityRule;
  /** The sheet's id. */
  readonly sheet: number;
  readonly label: string;
  readonly place?: Position;
}

const usualName = /^(?:Sheet|Tabelle|Feuil|Hoja|Foglio|Blad)\d+$/;

/** What can be told without a look at the cells; found once for each version of the workbook. */
export const structuralIssues = remembered(issuesOf);

function issuesOf(book: Workbook): readonly AccessibilityIssue[] {
  const onCharts = book.chartSheets.flatMap(({ id, part }) =>
    silentObjects(book, part).map(label => ({ rule: 'altText' as const, label, sheet: id })),
  );
  const onSheets = book.sheets.flatMap((sheet): readonly AccessibilityIssue[] => {
    const at = ({ top, left }: Range) => ({ row: top, column: left });
    // Merged cells are read with all others: a sheet without tables needn't be.
    const merged =
      sheet.tables.length === 0
        ? []
        : sheet.merges.filter(merge => sheet.tables.some(({ range }) => rangesMeet(range, merge)));
    const found: readonly Omit<AccessibilityIssue, 'sheet'>[] = [
      ...(book.sheets.length > 1 && usualName.test(sheet.name)
        ? [{ rule: 'sheetName' as const, label: sheet.name }]
        : []),
      ...sheet.tables
        .filter(({ headerRows }) => headerRows === 0)
        .map(({ name, range }) => ({ rule: 'headerRow' as const, label: name, place: at(range) })),
      ...merged.map(range => ({ rule: 'merged' as const, label: rangeText(range), place: at(range) })),
      ...silentObjects(book, sheet.part).map(label => ({ rule: 'altText' as const, label })),
    ];
    return found.map(issue => ({ ...issue, sheet: sheet.id }));
  });
  return [...onSheets, ...onCharts];
}

/** Objects without a text for those who can't see them, unless they are there for the eye alone. */
function silentObjects({ package: source }: Workbook, part: string): readonly string[] {
  const drawing = source.related(part, 'drawing');
  if (!drawing || !source.has(drawing)) return [];
  return childElements(source.xml(drawing)).flatMap(anchor => {
    const identity = descendants(anchor, 'cNvPr')[0];
    if (!identity || attr(identity, 'descr').trim() !== '' || attr(identity, 'hidden') === '1') return [];
    // Slicers say by themselves what they are.
    if (['slicer', 'timeslicer'].some(name => descendants(anchor, name).length > 0)) return [];
    const isDecorative = descendants(identity, 'decorative').some(each => attrIfAny(each, 'val') === '1');
    return isDecorative ? [] : [attr(identity, 'name')];
  });
}

/** How the tables of a sheet have their cells look; nothing without any. */
export type TableLooks = (
  book: Workbook,
  sheet: Sheet,
) => ((row: number, column: number, style: CellStyle, cell: Cell | undefined) => CellStyle) | undefined;

const most = 200;

/** Cells whose text is hard to read on its ground; the first ones of the sheet. */
export function contrastIssues(
  book: Workbook,
  sheet: Sheet,
  looksOf: TableLooks,
): readonly AccessibilityIssue[] {
  const found: AccessibilityIssue[] = [];
  const isHard = hardTextIn(looksOf(book, sheet));
  sheet.cells.forEach(cell => {
    const { row, column } = cell;
    if (found.length === most || !isHard(cell)) return;
    found.push({
      rule: 'contrast',
      sheet: sheet.id,
      label: cellAddress(row, column),
      place: { row, column },
    });
  });
  return found;
}

/** Whether any cell's text is hard to read: after an edit, little is looked at again. */
export class HardTextSearch {
  readonly #seen = new Map<number, SeenCells & Pick<Sheet, 'tables'>>();

  readonly #looksOf: TableLooks;

  constructor(looksOf: TableLooks) {
    this.#looksOf = looksOf;
  }

  /** Pauses often, and ends with the first cell that it finds. */
  *looking(book: Workbook): Paced<boolean> {
    const { sheets, formats } = book;
    const all = Array.from({ length: formats.count }, (_, index) => formats.style(index));
    if (!all.some(isHardToRead)) return false;
    for (const sheet of sheets) {
      yield* portion(readingSheet(sheet), 0, 0);
      const { id, cells, tables } = sheet;
      const last = this.#seen.get(id);
      // What a table gives its cells may change all of them.
      const seen = last?.tables === tables ? last : undefined;
      const isHard = hardTextIn(this.#looksOf(book, sheet));
      const found = seen?.cells === cells ? seen.found : yield* firstHardText(cells, seen, isHard);
      this.#seen.set(id, { cells, tables, ...(found && { found }) });
      if (found) return true;
    }
    return false;
  }
}

interface SeenCells {
  readonly cells: CellGrid;
  readonly found?: Position;
}

type IsHard = (cell: Cell | undefined) => boolean;

/** On the fill that its table gives a cell, white letters may be easy to read. */
function hardTextIn(look: ReturnType<TableLooks>): IsHard {
  return cell => {
    if (!cell || cell.value === null || !isHardToRead(cell.style)) return false;
    return !look || isHardToRead(look(cell.row, cell.column, cell.style, cell));
  };
}

function* firstHardText(
  cells: CellGrid,
  seen: SeenCells | undefined,
  isHard: IsHard,
): Paced<Position | undefined> {
  if (seen?.found && isHard(cells.at(seen.found.row, seen.found.column))) return seen.found;
  let found: Position | undefined;
  const visit = (cell: Cell | undefined) => {
    if (!found && isHard(cell)) found = cell;
  };
  if (seen && !seen.found) {
    // All others were looked at before.
    for (const _ of cells.visitingChanges(seen.cells, visit)) {
      if (found) return found;
      yield 0;
    }
    return found;
  }
  const { rows } = cells.usedBounds();
  for (let row = 1; row <= rows && !found; row += pauseEvery) {
    cells.forEachInRows(row, row + pauseEvery, visit);
    yield row / rows;
  }
  return found;
}

/** Judged once for each format. Patterns and gradients aren't judged. */
const isHardToRead = remembered((style: CellStyle): boolean => {
  const { fill, font } = style;
  const ground = fill === undefined ? '#FFFFFF' : fill.kind === 'solid' ? fill.color : undefined;
  const isLarge = font.size >= 18 || (font.bold === true && font.size >= 14);
  return ground !== undefined && contrastRatio(font.color ?? '#000000', ground) < (isLarge ? 3 : 4.5);
});
