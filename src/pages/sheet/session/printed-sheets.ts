// The printed pages of the sheet in front, or of all visible ones, each laid out when it is its turn.
import type { Scene } from '#types/scene.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { PrintedSheet } from '#xlsx/print/printed-sheet.ts';
import type { SheetSession } from './sheet-session.ts';

/**
 * With `whole` the visible sheets of the book are printed, hidden ones left out; without it only
 * the sheet in front. `file` and `path` go on to each sheet among the fields for headers and
 * footers.
 */
export interface PrintedNames {
  readonly file: string;
  readonly path: string;
  readonly whole: boolean;
}

/** The date and time in headers and footers. */
export function printedMoment(locale: string): { readonly date: string; readonly time: string } {
  const now = new Date();
  return {
    date: now.toLocaleDateString(locale),
    time: now.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' }),
  };
}

export class PrintedSheets {
  readonly count: number;
  readonly #sheets: readonly PrintedSheet[];

  constructor(session: SheetSession, { file, path, whole }: PrintedNames) {
    const { book, options } = session;
    const { measure, locale } = options;
    // The moment is taken once here, so the pages of all sheets carry the same date and time
    // however late they are laid out.
    const fields = { file, path, ...printedMoment(locale) };
    const text = { date1904: book.date1904, locale, builtinDateLocale: locale };
    const printed = whole ? book.sheets.filter(sheet => sheet.state === 'visible') : [session.sheet];
    this.#sheets = printed.map(sheet => {
      const rules = new RuleKeeper(locale, false).of(book, sheet);
      return new PrintedSheet(book, sheet, {
        geometry: session.geometry(sheet),
        measure,
        text,
        rules,
        fields,
      });
    });
    this.count = this.#sheets.reduce((sum, sheet) => sum + sheet.count, 0);
  }

  /** Counted from 0 over all sheets. */
  page(index: number): Scene {
    // `before` counts the pages of the sheets already passed. With sheets of 2 and 3 pages, index
    // 3 passes the first and becomes page 1, counted from 0, of the second.
    let before = 0;
    for (const sheet of this.#sheets) {
      if (index < before + sheet.count) {
        // A first page number of 1 lets the numbering run on from the sheets before; another
        // number starts afresh there. For index 3 with 2 pages before, the page is numbered 4, or
        // 11 where the sheet begins at 10.
        const first = sheet.setup.firstPageNumber === 1 ? before + 1 : sheet.setup.firstPageNumber;
        return sheet.page(index - before, first + index - before, this.count);
      }
      before += sheet.count;
    }
    // Reached when the index is `count` or more.
    throw new Error(`There is no page ${index + 1}`);
  }
}
