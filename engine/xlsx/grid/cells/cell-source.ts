// What stands at each place of a sheet and how it looks: the stored cell, or the format of its row or column, with
// what tables and rules put over it.
import type { Box, Primitive } from '#types/scene.ts';
import type { RuleMarks } from '#xlsx/conditional/conditional-looks.ts';
import type { Range } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { GridLook } from './grid-look.ts';
import { type MergeIndex, mergeIndex } from './merge-index.ts';

/** Changes the look of a cell: `cell` is missing where nothing is stored. */
export type LookRule = (row: number, column: number, style: CellStyle, cell: Cell | undefined) => CellStyle;

/** Draws something into a cell's box; the row's top is 0. */
export type Decorator = (look: GridLook, row: number, column: number, box: Box) => readonly Primitive[];

/** What lies over the formats of a sheet's cells; the same record as long as all of it holds. */
export interface SheetRules {
  /** Later ones see what earlier ones made. */
  readonly looks: readonly LookRule[];
  /** Bars and icons; missing on sheets without any. */
  readonly marks?: (row: number, column: number) => RuleMarks;
  /** Behind the text of cells, and over it. */
  readonly behind: readonly Decorator[];
  readonly over: readonly Decorator[];
  /** Missing where nothing but a new record tells of changes. */
  readonly version?: RulesVersion;
}

/** Rules that went on from version to version of a workbook. */
export interface RulesVersion {
  /** The same for all versions. */
  readonly of: object;
  readonly number: number;
  /** Where looks changed because other cells did: an entry for each of the last versions, the newest at the end. */
  readonly changes: readonly (readonly Range[])[];
}

/** Where cells look different by later rules though they hold the same; nothing when that may be anywhere. */
export function changedLooks(before: SheetRules, now: SheetRules): readonly Range[] | undefined {
  if (before === now) return [];
  const [then, version] = [before.version, now.version];
  if (!then || !version || then.of !== version.of) return undefined;
  const newer = version.number - then.number;
  return newer >= 0 && newer <= version.changes.length
    ? version.changes.slice(version.changes.length - newer).flat()
    : undefined;
}

const noRules: SheetRules = { looks: [], behind: [], over: [] };

export class CellSource {
  readonly merges: MergeIndex;
  readonly #book: Workbook;
  readonly #sheet: Sheet;
  readonly rules: SheetRules;

  constructor(book: Workbook, sheet: Sheet, rules = noRules) {
    this.#book = book;
    this.#sheet = sheet;
    this.rules = rules;
    this.merges = mergeIndex(sheet.merges);
  }

  at(row: number, column: number): Cell | undefined {
    return this.#sheet.cells.at(row, column);
  }

  style(row: number, column: number, cell = this.at(row, column)): CellStyle {
    const own = cell?.style ?? this.#book.formats.style(inheritedStyle(this.#sheet, row, column));
    return this.rules.looks.reduce((style, rule) => rule(row, column, style, cell), own);
  }

  /** Whether the line at that side comes from the look of a table, not from the cell's own format. */
  isTableEdge(row: number, column: number, side: 'left' | 'right' | 'top' | 'bottom'): boolean {
    if (this.#sheet.tables.length === 0 || !tableAt(this.#sheet, row, column)) return false;
    const own =
      this.at(row, column)?.style ?? this.#book.formats.style(inheritedStyle(this.#sheet, row, column));
    return own.borders[side] === undefined;
  }

  /** Whether one table has both cells. */
  isWithinTable(row: number, column: number, otherRow: number, otherColumn: number): boolean {
    const table = tableAt(this.#sheet, row, column);
    return table !== undefined && table === tableAt(this.#sheet, otherRow, otherColumn);
  }

  /** Whether text may run over the cell: nothing stands in it, and it belongs to no merged range. */
  isFree(row: number, column: number): boolean {
    return isBlank(this.at(row, column)) && !this.merges.at(row, column);
  }

  merged(row: number, column: number): Range | undefined {
    return this.merges.at(row, column);
  }
}
