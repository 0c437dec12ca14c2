// Old workbooks (.xls) as new ones.

import { hasMacros } from '#legacy/shared/macros.ts';
import type { Converter } from '#legacy/shared/old-file.ts';
import { protectedOldFile, tooOldFile } from '#legacy/shared/refusals.ts';
import { decryptedStream } from './read/decrypt.ts';
import { readBook } from './read/read-book.ts';
import { olderExcel } from './read/versions.ts';
import { writeWorkbook } from './write/workbook.ts';

export const convertWorkbook: Converter = (streams, { blank, name, converted }, leftOut) => {
  // `Workbook` wins where a file has both streams. One of the two must be there.
  const stored = streams.read('Workbook') ?? streams.read('Book')!;
  const excel = olderExcel(stored);
  // The version is checked first, so that old files get their own message instead of one about
  // passwords or damage.
  if (excel) throw tooOldFile(name, 'xlsx', excel);
  const stream = decryptedStream(stored);
  // No result means that the stream can't be opened without its password.
  if (!stream) throw protectedOldFile(name, 'xlsx');
  const book = readBook(stream);
  // A book with nothing but charts or macro sheets ends here.
  if (!book.sheets.some(({ kind }) => kind === 'sheet')) throw new Error('The workbook has no sheet');
  if (hasMacros(streams, '_VBA_PROJECT_CUR')) leftOut.add('macros');
  return writeWorkbook(book, stream, streams, blank('xlsx'), leftOut, converted);
};
