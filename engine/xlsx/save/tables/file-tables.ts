// What the cells of a file refer to by number: its formats, its texts and the mark of dynamic arrays.
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { FormatWriter } from '#xlsx/package/write-formats.ts';
import { DynamicMark } from './dynamic-marks.ts';
import { SpillErrors } from './spill-errors.ts';
import { freeStrings } from './unused-strings.ts';
import { usedFormats } from './used-formats.ts';
import { StringWriter } from './write-strings.ts';

export interface FileTables {
  readonly formats: FormatWriter;
  readonly strings: StringWriter;
  readonly dynamicMark: DynamicMark;
  readonly spillErrors: SpillErrors;
}

/** What is asked of them for the rows of a sheet. */
export interface RowTables {
  readonly formats: Pick<FormatWriter, 'index'>;
  readonly strings: Pick<StringWriter, 'index'>;
  readonly dynamicMark: Pick<DynamicMark, 'index'>;
  readonly spillErrors: Pick<SpillErrors, 'marked'>;
}

/** The tables of the file that `parts` will become; they grow by what is asked of them. */
export function fileTables(parts: WorkbookParts, book: Workbook, opened: Workbook): FileTables {
  const namedEnd = () => {
    let end = 0;
    for (const { cells } of opened.sheets) {
      cells.forEachSharedText(index => {
        end = Math.max(end, index + 1);
      });
    }
    return end;
  };
  return {
    formats: new FormatWriter(parts, book.part, book.formats, () => usedFormats(parts, book)),
    strings: new StringWriter(parts, parts.related(book.part, 'sharedStrings'), book.strings, namedEnd, () =>
      freeStrings(parts, book, opened),
    ),
    dynamicMark: new DynamicMark(parts, book.package, book.part),
    spillErrors: new SpillErrors(parts, book),
  };
}
