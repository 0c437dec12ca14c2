// Everything that changes the look of a sheet's cells beside their own formats: tables and conditional formats.
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { checkboxes } from '#xlsx/grid/decorations/checkboxes.ts';
import { filterButtons } from '#xlsx/grid/decorations/filter-buttons.ts';
import { noteMarks } from '#xlsx/grid/decorations/note-marks.ts';
import { tableCorners } from '#xlsx/grid/decorations/table-corners.ts';
import { paintedPivotButtons } from '#xlsx/grid/pivots/paint-pivot-buttons.ts';
import { pivotLooks } from '#xlsx/grid/pivots/pivot-looks.ts';
import { sparklines } from '#xlsx/grid/sparklines/sparklines.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { Decorator, SheetRules } from './cell-source.ts';

interface KnownRules {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly rules: SheetRules;
}

/** Keeps the rules of the sheet that was asked for last, so that what was laid out by them still holds. */
export class RuleKeeper {
  readonly #locale: string | undefined;
  readonly #onScreen: boolean;
  #last: KnownRules | undefined;

  /** Buttons and marks of notes are seen on a screen only. */
  constructor(locale?: string, onScreen = true) {
    this.#locale = locale;
    this.#onScreen = onScreen;
  }

  of(book: Workbook, sheet: Sheet): SheetRules {
    const last = this.#last;
    if (last && this.#holds(last, book, sheet)) return last.rules;
    const tables = tableLooks(book, sheet);
    const pivots = pivotLooks(book, sheet);
    const conditional = new ConditionalLooks(book, sheet, this.#locale);
    const rules: SheetRules = {
      looks: [
        ...(tables ? [tables] : []),
        ...(pivots ? [pivots] : []),
        ...(conditional.isEmpty ? [] : [conditional.look]),
      ],
      behind: present([sparklines(book, sheet)]),
      over: [
        checkboxes,
        ...(this.#onScreen
          ? present([
              filterButtons(book, sheet),
              noteMarks(book, sheet),
              tableCorners(sheet),
              paintedPivotButtons(book, sheet),
            ])
          : []),
      ],
      ...(!conditional.isEmpty && { marks: (row, column) => conditional.marks(row, column) }),
    };
    this.#last = { book, sheet, rules };
    return rules;
  }

  /** Conditional formats may look at any cell of the workbook. */
  #holds({ book, sheet, rules }: KnownRules, now: Workbook, shown: Sheet): boolean {
    // The markup of the sheet, which holds its rules, is in the package.
    if (sheet.id !== shown.id || sheet.tables !== shown.tables || book.package !== now.package) return false;
    // Stripes of tables leave out hidden rows.
    if (shown.tables.length > 0 && sheet.hiddenRows !== shown.hiddenRows) return false;
    const looksAround = rules.marks !== undefined || rules.behind.length > 0;
    return book.sheets === now.sheets || !looksAround;
  }
}

const present = (decorators: readonly (Decorator | undefined)[]): readonly Decorator[] =>
  decorators.filter(each => each !== undefined);
