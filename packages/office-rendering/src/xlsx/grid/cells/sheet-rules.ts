// Everything that changes the look of a sheet's cells beside their own formats: tables and conditional formats.
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { SheetRules } from './cell-source.ts';

interface KnownRules {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly rules: SheetRules;
}

/** Keeps the rules of the sheet that was asked for last, so that what was laid out by them still holds. */
export class RuleKeeper {
  readonly #locale: string | undefined;
  #last: KnownRules | undefined;

  constructor(locale?: string) {
    this.#locale = locale;
  }

  of(book: Workbook, sheet: Sheet): SheetRules {
    const last = this.#last;
    if (last && this.#holds(last, book, sheet)) return last.rules;
    const tables = tableLooks(book, sheet);
    const conditional = new ConditionalLooks(book, sheet, this.#locale);
    const rules: SheetRules = {
      looks: [...(tables ? [tables] : []), ...(conditional.isEmpty ? [] : [conditional.look])],
      ...(!conditional.isEmpty && { marks: (row, column) => conditional.marks(row, column) }),
    };
    this.#last = { book, sheet, rules };
    return rules;
  }

  /** Conditional formats may look at any cell of the workbook. */
  #holds({ book, sheet, rules }: KnownRules, now: Workbook, shown: Sheet): boolean {
    if (sheet.id !== shown.id || sheet.tables !== shown.tables) return false;
    return book.sheets === now.sheets || (!rules.marks && book.package === now.package);
  }
}
