// Parts a workbook from other workbooks that it reads: formulas become the values that they show, and the links go.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { renameBooks } from '#xlsx/formula/language/book-names.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { renameNameInFormula } from '#xlsx/formula/rewrite/rename-name.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { DefinedName } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { addLink } from './link-parts.ts';
import { wantedReferences } from './wanted.ts';

/** Any mark stands for other workbooks, so that all stored formulas are looked at. */
const anyBook = '[';

/**
 * Breaks the links with these numbers, counted from 1, and gives those that had to stay, since charts or rules of cells
 * still read them. Call it within a step.
 */
export function breakLinks(editor: WorkbookEditor, links: ReadonlySet<number>): ReadonlySet<number> {
  const gone = new Set<DefinedName>();
  const isReading = (formula: string, sheet: string | undefined) =>
    booksIn(formula).some(book => links.has(book)) ||
    [...gone].some(
      ({ name }) => renameNameInFormula(formula, sheet, name, `${name}_`, () => true) !== formula,
    );
  // Names may stand for other names.
  for (let known = -1; known < gone.size; ) {
    known = gone.size;
    for (const name of editor.book.names) if (isReading(name.formula, undefined)) gone.add(name);
  }
  for (const { id, name } of editor.book.sheets) {
    const { cells } = editor.sheet(id);
    for (const cell of withoutFormulas(cells, formula => isReading(formula, name))) editor.putCell(id, cell);
  }
  if (gone.size > 0) editor.changeBook({ names: editor.book.names.filter(name => !gone.has(name)) });
  const kept = new Set<number>();
  rewriteStoredFormulas(editor, anyBook, formula => {
    for (const book of booksIn(formula)) if (links.has(book)) kept.add(book);
    return formula;
  });
  removeLinks(editor, links.difference(kept));
  return kept;
}

/** The numbers of the workbooks that a stored formula reads. */
export function booksIn(formula: string): readonly number[] {
  const books: number[] = [];
  renamed(formula, book => {
    books.push(Number(book));
    return book;
  });
  return books;
}

function renamed(formula: string, rename: (book: string) => string): string {
  try {
    return renameBooks(formula, ({ book }) => rename(book));
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}

/** The cells of such formulas, with their results alone; those of an array come as a whole. */
function withoutFormulas(cells: CellGrid, isGone: (formula: string) => boolean): readonly Cell[] {
  const plain: Cell[] = [];
  const known = new Map<string, boolean>();
  cells.forEachFormula(cell => {
    const { formula = '', array, uncached, ...value } = cell;
    let goes = known.get(formula);
    if (goes === undefined) known.set(formula, (goes = isGone(formula)));
    if (!goes) return;
    plain.push(value);
    if (!array) return;
    cells.forEachIn(array.range, ({ spilled, ...other }) => {
      if (spilled) plain.push(other);
    });
  });
  return plain;
}

/** Makes a link of the address that formulas have in the place of a link's number, and gives its number. */
export function linkAddressed(editor: WorkbookEditor, named: string): number {
  const number = addLink(editor, addressNamed(named));
  const linked = (formula: string) => renamed(formula, book => (book === named ? String(number) : book));
  rewriteFormulas(editor, linked);
  rewriteStoredFormulas(editor, anyBook, linked);
  return number;
}

/** Some programs put the address into quotes. */
export const addressNamed = (named: string): string => named.replace(/^'(.*)'$/, '$1');

/** Takes links away that nothing reads any more: those of `links`, or whichever there are. */
export function removeUnread(editor: WorkbookEditor, links?: ReadonlySet<number>): void {
  const books = linkedBooks(editor.book);
  const numbers = books.flatMap((book, at) => (book && (links?.has(at + 1) ?? true) ? [at + 1] : []));
  if (numbers.length === 0) return;
  const wanted = wantedReferences(editor);
  removeLinks(editor, new Set(numbers.filter(number => !wanted.has(number))));
}

/** Has formulas read one link in the place of another, which goes. */
export function mergeLinks(editor: WorkbookEditor, gone: number, into: number): void {
  removeLinks(editor, new Set([gone]), into);
}

/**
 * The format counts links: those behind a removed one get other numbers everywhere. What reads a removed one reads
 * `instead`.
 */
function removeLinks(editor: WorkbookEditor, links: ReadonlySet<number>, instead?: number): void {
  if (links.size === 0) return;
  const numbers = new Map<string, string>();
  changeParts(editor, parts => {
    const { part } = editor.book;
    const root = parts.root(part);
    const list = first(root, 'externalReferences');
    const all = elements(list);
    const kept = all.filter((_, at) => !links.has(at + 1));
    for (const [at, reference] of kept.entries())
      numbers.set(String(all.indexOf(reference) + 1), String(at + 1));
    const other = instead && numbers.get(String(instead));
    if (other) for (const link of links) numbers.set(String(link), other);
    if (list) list.children = kept;
    if (kept.length === 0) removeChildren(root, 'externalReferences');
    const ids = all
      .filter(each => !kept.includes(each))
      .map(entry => attributeEntries(entry).find(isLinkId)?.[1]);
    parts.unlink(part, new Set(ids.filter(id => id !== undefined)));
  });
  const renumber = (formula: string) => renamed(formula, book => numbers.get(book) ?? book);
  rewriteFormulas(editor, renumber);
  rewriteStoredFormulas(editor, anyBook, renumber);
}

const isLinkId = ([name]: readonly [string, string]) => name.endsWith(':id');
