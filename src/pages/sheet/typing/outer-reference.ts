// How a formula names cells of another workbook.
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';

export interface OuterBook {
  readonly name: string;
  /** Nothing for a workbook that was never saved: its name stands for it. */
  readonly filePath?: string | null;
}

/** What stands before the addresses of its cells. */
export function outerPrefix({ name, filePath }: OuterBook, sheet: string): string {
  const [, folder = '', file = name] = /^(.*[\\/])([^\\/]+)$/s.exec(filePath ?? '') ?? [];
  return `'${`${folder}[${file}]${sheet}`.replaceAll("'", "''")}'!`;
}

/** `reference` is one as formulas of that workbook have it, with its sheet. Filled down, it goes on reading the same cells. */
export function outerReference(book: OuterBook, reference: string): string {
  const mark = reference.lastIndexOf('!');
  const [sheet = ''] = prefixSheets(reference.slice(0, mark));
  const cells = reference.slice(mark + 1).replace(/\$?([A-Z]+|\d+)/g, '$$$1');
  return outerPrefix(book, sheet) + cells;
}
