// Old workbooks (.xls) as new ones.
import type { Converter } from '#legacy/convert-old.ts';
import { protectedOldFile } from '#legacy/refusals.ts';
import { decryptedStream } from './read/decrypt.ts';
import { readBook } from './read/read-book.ts';
import { writeWorkbook } from './write/workbook.ts';

export const convertWorkbook: Converter = (streams, { blank, name }, leftOut) => {
  const stream = decryptedStream(streams.read('Workbook') ?? streams.read('Book')!);
  if (!stream) throw protectedOldFile(name, 'xlsx');
  const book = readBook(stream);
  if (!book.sheets.some(({ kind }) => kind === 'sheet')) throw new Error('The workbook has no sheet');
  return writeWorkbook(book, stream, blank('xlsx'), leftOut);
};
