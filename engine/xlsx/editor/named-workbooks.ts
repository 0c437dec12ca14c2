// Other workbooks that formulas of an agent's edits name: whoever has them done reads these files first, as far as the
// agent may read them.
import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { type BookName, renameBooks } from '#xlsx/formula/language/book-names.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';

/** Named as formulas do. */
export interface NamedWorkbook extends BookName {
  readonly bytes: Uint8Array;
}

export const addressOf = ({ folder, book }: BookName): string => encodeURI(folder + book);

/** `path` is the edited workbook's own. A file that can't be read is left out: the edit that needs it says so. */
export async function namedWorkbooks(
  edits: readonly unknown[],
  path: string,
  read: (path: string) => Promise<Uint8Array>,
): Promise<readonly NamedWorkbook[]> {
  const books = new Map([...textsIn(edits)].flatMap(booksOf).map(named => [addressOf(named), named]));
  const isWhole = /^(?:[a-z]:|[\\/])/i.test(path);
  const found = await Promise.all(
    [...books].map(async ([address, { folder, book }]) => {
      const link = readLinkedFile(address);
      const source = link && linkedFilePath(link, isWhole ? path : `./${path}`);
      const bytes = source && (await read(source).catch(() => undefined));
      return bytes ? [{ folder, book, bytes }] : [];
    }),
  );
  return found.flat();
}

function* textsIn(value: unknown): Generator<string> {
  if (typeof value === 'string') yield value;
  else if (value && typeof value === 'object') for (const each of Object.values(value)) yield* textsIn(each);
}

function booksOf(text: string): readonly BookName[] {
  const books: BookName[] = [];
  if (!text.startsWith('=')) return books;
  try {
    renameBooks(text.slice(1), named => {
      // A number stands for a file that the workbook is linked to.
      if (!/^\d+$/.test(named.book)) books.push(named);
      return named;
    });
  } catch (error) {
    if (!(error instanceof FormulaSyntaxError)) throw error;
  }
  return books;
}
