// Everything that changes the look of a sheet's cells beside their own formats: tables and conditional formats.
import { changedAreas, hasSameStructure } from '#xlsx/calculation/changes/changed-areas.ts';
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
  readonly conditional: ConditionalLooks;
}

/** After changes in more places, all cells are looked at anew. */
const mostChanges = 100;
/** Who kept what an older version gave begins anew. */
const keptVersions = 20;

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
    if (last && hasSameFrame(last, book, sheet)) {
      // Only conditional formats and sparklines look at other cells.
      const looksAround = last.rules.marks !== undefined || last.rules.behind.length > 0;
      if (book.sheets === last.book.sheets || !looksAround) return last.rules;
      const rules = followedRules(last, book, sheet);
      if (rules) {
        this.#last = { ...last, book, sheet, rules };
        return rules;
      }
    }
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
          ? present([filterButtons(book, sheet), noteMarks(book, sheet), tableCorners(sheet)])
          : []),
        ...present([paintedPivotButtons(book, sheet, this.#onScreen)]),
      ],
      ...(!conditional.isEmpty && {
        marks: (row, column) => conditional.marks(row, column),
        version: { of: conditional, number: 0, changes: [] },
      }),
    };
    this.#last = { book, sheet, rules, conditional };
    return rules;
  }
}

/** Whether tables, rules and buttons are the same; the cells may hold something else. */
function hasSameFrame({ book, sheet }: KnownRules, now: Workbook, shown: Sheet): boolean {
  // The markup of the sheet, which holds its rules, is in the package.
  if (sheet.id !== shown.id || sheet.tables !== shown.tables || book.package !== now.package) return false;
  // Stripes of tables leave out hidden rows.
  return shown.tables.length === 0 || sheet.hiddenRows === shown.hiddenRows;
}

/** The rules for a later version; nothing where more than some cells changed. */
function followedRules(last: KnownRules, book: Workbook, sheet: Sheet): SheetRules | undefined {
  const { rules, conditional } = last;
  if (!rules.version || rules.behind.length > 0 || !hasSameStructure(last.book, book)) return undefined;
  const changed = changedAreas(last.book, book);
  if (changed.length > mostChanges) return undefined;
  const { of, number, changes } = rules.version;
  const reached = conditional.follow(book, sheet, changed);
  const version = { of, number: number + 1, changes: [...changes.slice(1 - keptVersions), reached] };
  return { ...rules, version };
}

const present = (decorators: readonly (Decorator | undefined)[]): readonly Decorator[] =>
  decorators.filter(each => each !== undefined);
