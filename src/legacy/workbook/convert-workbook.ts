// Old workbooks (.xls) as new ones.
import type { Converter } from '#legacy/convert-old.ts';
import { readBook } from './read/read-book.ts';
import { writeWorkbook } from './write/workbook.ts';

export const convertWorkbook: Converter = (streams, { blank }, leftOut) => {
  const stream = streams.read('Workbook') ?? streams.read('Book')!;
  const book = readBook(stream);
  if (!book.sheets.some(({ kind }) => kind === 'sheet')) throw new Error('The workbook has no sheet');
  return writeWorkbook(book, stream, blank('xlsx'), leftOut);
};
