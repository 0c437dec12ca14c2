// Delimited text and web pages, which many programs write under the name of a workbook.
import { decodeText } from '#docx/read/embedded/import/decode-text.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import type { OldFile } from '#legacy/shared/old-file.ts';
import { type ArchivePart, fileNameAt, readMhtmlArchive } from '#legacy/shared/web-archive.ts';
import { descendantsOf, parseHtml } from '#pptx/generate/css/html-tree.ts';
import { parseCssRules } from '#pptx/generate/css/rules.ts';
import { cellOrBlank, restyled } from '#xlsx/edit/cells/enter.ts';
import { linkLook, putLinks } from '#xlsx/edit/cells/hyperlinks.ts';
import { setColumnWidth, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { insertSheet, renameSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { validateSheetName } from '#xlsx/edit/sheets/sheet-names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { storedFormula } from '#xlsx/entry/typed-formula.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { textIntoWorkbook } from '#xlsx/text-files/text-into-workbook.ts';
import { measuredRows, usualWidth, widthForText } from '#xlsx/text-files/text-widths.ts';
import { typedField } from '#xlsx/text-files/typed-field.ts';
import { type PageCell, type PageTables, tablesOfPage } from './page-cells.ts';

/**
 * The kind of a file is judged from this many bytes at its start; only the search for a table goes
 * through the whole page.
 */
const headBytes = 4096;

interface PageSheet {
  readonly name?: string | undefined;
  readonly html: string;
}

/** The workbook of a text; nothing for a file that is none, or a page without a table. */
export function convertSheetText(
  { bytes, name, locale = 'en-US', blank }: OldFile,
  leftOut: LeftOut,
): Uint8Array | undefined {
  // Each byte becomes one character whatever the real encoding is, so the patterns can test for
  // byte values. The mark of UTF-8 is cut off, or the patterns that begin at the start of the text
  // would miss a '<' behind it.
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, headBytes)).replace(/^\xef\xbb\xbf/, '');
  const pages = pagesOf(bytes, head);
  if (pages) return workbookOfPages(pages, blank('xlsx'), locale, leftOut);
  // Plain letters in UTF-16 have zero bytes beside them, which the test for control bytes would
  // refuse; its byte order mark lets such a text pass.
  const isWide = /^(?:\xff\xfe|\xfe\xff)/.test(head);
  // Neither markup of other kinds nor bytes that no text has.
  const isText = head !== '' && !/^\s*</.test(head) && (isWide || !/[\0-\x08\x0e-\x1a]/.test(head));
  return isText ? textIntoWorkbook({ bytes, name, locale }, blank('xlsx')) : undefined;
}

/**
 * Archives are tried first, as they begin with headers and not with markup. Nothing comes back for
 * a file that is no page, and the caller then tries it as delimited text.
 */
function pagesOf(bytes: Uint8Array, head: string): readonly PageSheet[] | undefined {
  const archive = /^content-type\s*:\s*multipart\/related/im.test(head) ? readMhtmlArchive(bytes) : undefined;
  if (archive) return sheetsOfArchive(archive);
  const isPage = /^\s*</.test(head) && !/<(?:\w+:)?workbook\b/i.test(head);
  if (!isPage) return undefined;
  const html = decodeText(bytes);
  return /<table\b/i.test(html) ? [{ name: namedSheets(html)[0]?.name, html }] : undefined;
}

/** The sheets that a page of a spreadsheet names, and where their own pages lie. */
const namedSheets = (html: string) =>
  Array.from(html.matchAll(/<x:ExcelWorksheet>([\s\S]*?)<\/x:ExcelWorksheet>/gi), ([, told = '']) => ({
    name: textOfPage(/<x:Name>([^<]*)/i.exec(told)?.[1]),
    page: /<x:WorksheetSource\s+HRef\s*=\s*"?([^"\s>]+?)"?\s*\/?>/i.exec(told)?.[1],
  }));

/**
 * Parsing resolves the entities of a name: 'Last &amp; this' becomes 'Last & this'. An empty or
 * absent name gives nothing.
 */
const textOfPage = (markup = '') => {
  const [text] = parseHtml(markup).children;
  return typeof text === 'string' ? text : undefined;
};

function sheetsOfArchive(archive: readonly ArchivePart[]): readonly PageSheet[] | undefined {
  const pages = archive.filter(({ type }) => /^text\/html\b/i.test(type));
  const styles = archive
    .filter(({ type }) => /^text\/css\b/i.test(type))
    .map(({ text }) => `<style>${text}</style>`)
    .join('');
  const named = pages.flatMap(({ text }) => namedSheets(text));
  const sheets = named.flatMap(({ name, page }) => {
    const found = page && pages.find(({ location }) => fileNameAt(location) === fileNameAt(page));
    return found ? [{ name, html: styles + found.text }] : [];
  });
  const [first] = pages;
  if (sheets.length > 0) return sheets;
  // Without any named sheet whose page is found, the first page stands for the whole workbook; an
  // archive without pages gives nothing.
  return first && [{ name: named[0]?.name, html: styles + first.text }];
}

function workbookOfPages(
  pages: readonly PageSheet[],
  blank: Uint8Array,
  locale: string,
  leftOut: LeftOut,
): Uint8Array | undefined {
  const editor = new WorkbookEditor(parseXlsx(blank), { locale });
  const [first] = editor.book.sheets;
  // True as long as no page has taken the sheet that the blank workbook brings along. The first
  // page fills that sheet, later ones insert their own.
  let isEmpty = true;
  editor.transact('', () => {
    for (const { name, html } of pages) {
      const page = parseHtml(html);
      const tables = tablesOfPage(page, parseCssRules(html));
      // A lone page without tables leaves isEmpty true, so the result is nothing. Among several
      // pages such a one still gets its sheet, which stays empty.
      if (!tables && pages.length === 1) return;
      leftOut.add('pictures', descendantsOf(page).filter(({ tagName }) => tagName === 'img').length);
      // Checked against the book as it is at this moment, with the sheets of earlier pages in it.
      // A name that doesn't pass is dropped, and the page is converted all the same.
      const given = name && !validateSheetName(editor.book, name) ? name : undefined;
      if (isEmpty && given) renameSheet(editor, first!, given);
      const sheet = isEmpty ? editor.sheet(first!) : insertSheet(editor, given);
      isEmpty = false;
      if (tables) putTables(editor, sheet, tables, locale);
    }
    editor.changeBook({ activeSheet: first!.id });
  });
  return isEmpty ? undefined : saveWorkbook(editor.book, editor.saved);
}

/** Exports can have one in each row; whoever wants to follow them finds the first ones. */
const mostLinks = 1000;
const pixelsPerCharacter = 7;

function putTables(
  editor: WorkbookEditor,
  sheet: Sheet,
  { cells, pixels, points }: PageTables,
  locale: string,
): void {
  // By column number, from 1. Columns that were never measured stay holes, which the loop below
  // reads as undefined, and no comparison with usualWidth holds for these.
  const lengths: number[] = [];
  for (const cell of cells) {
    const { row, column, columns, text, number, isText } = cell;
    const look = text.includes('\n') ? { ...cell.look, wrap: true } : cell.look;
    if (text === '' && Object.keys(look).length === 0) continue;
    // What the page marks as text must not be read as typed input, or '007' could lose its zeros.
    const typed = isText || look.numberFormat === '@' ? undefined : typedField(text, locale);
    // The number told beside the text comes first, as the text may be rounded: 1.25 is kept where
    // 1.3 is shown.
    const value = number ?? typed?.value ?? text;
    const numberFormat = look.numberFormat ?? typed?.numberFormat;
    const style = numberFormat ? { ...look, numberFormat } : look;
    const styled = restyled(editor, cellOrBlank(editor, sheet, row, column), style);
    const valueType = typeof value === 'number' ? 'n' : typeof value === 'boolean' ? 'b' : 's';
    const formula = formulaOf(editor, cell);
    // A cell without text gets its look but no value, even if the page tells a number for it.
    const held: Cell = text === '' ? styled : { ...styled, value, valueType };
    editor.putCell(sheet, formula === undefined ? held : { ...held, formula });
    frameMerged(editor, sheet, cell);
    // Merged cells spread over several columns would make their first one too wide, so they don't
    // count. Of a text with breaks only the longest line matters.
    if (columns === 1 && row <= measuredRows) {
      const longest = Math.max(...text.split('\n').map(({ length }) => length));
      lengths[column] = Math.max(lengths[column] ?? 0, longest);
    }
  }
  const merges = cells
    .filter(({ rows, columns }) => rows > 1 || columns > 1)
    .map(({ row, column, rows, columns }) => ({
      top: row,
      left: column,
      bottom: row + rows - 1,
      right: column + columns - 1,
    }));
  if (merges.length > 0) editor.changeSheet(sheet, { merges });
  const links = cells
    .filter(({ address }) => address)
    .slice(0, mostLinks)
    .map(({ row, column, address }) => ({
      range: { top: row, left: column, bottom: row, right: column },
      target: { address: address! },
    }));
  for (const { range } of links)
    editor.putCell(sheet, restyled(editor, cellOrBlank(editor, sheet, range.top, range.left), linkLook));
  if (links.length > 0) putLinks(editor, sheet, links);
  for (const [column, length] of lengths.entries()) {
    // Columns whose width the page gives are left to the next loop.
    if (length >= usualWidth && !pixels.has(column))
      setColumnWidth(editor, sheet, [{ from: column, to: column }], widthForText(length));
  }
  // A sheet takes at most 255 characters as a column's width and 409 points as a row's height, so
  // larger sizes are cut down to these.
  for (const [column, wide] of pixels)
    setColumnWidth(editor, sheet, [{ from: column, to: column }], Math.min(wide / pixelsPerCharacter, 255));
  for (const [row, high] of points)
    setRowHeight(editor, sheet, [{ from: row, to: row }], Math.min(high, 409));
}

/** The formula behind a value, as spreadsheets write it into their pages; nothing for one that can't be read. */
function formulaOf(editor: WorkbookEditor, { formula }: PageCell): string | undefined {
  if (!formula?.startsWith('=')) return undefined;
  try {
    // Pages hold their formulas in English whatever the locale of the file is, so the locale is
    // fixed here and the equals sign is cut off.
    return storedFormula(formula.slice(1), editor.book, { locale: 'en-US' });
  } catch {
    return undefined;
  }
}

/**
 * A larger merged cell has its lines at its top left cell only, which spares writing every covered
 * place of a huge range; 2 rows by 500 columns are still framed.
 */
const mostFramed = 1000;

/** The lines around a merged cell are kept by the cells along its edges. */
function frameMerged(
  editor: WorkbookEditor,
  sheet: Sheet,
  { row, column, rows, columns, look }: PageCell,
): void {
  if (!look.borders || rows * columns === 1 || rows * columns > mostFramed) return;
  for (let down = 0; down < rows; down++)
    for (let across = down === 0 ? 1 : 0; across < columns; across++) {
      const covered = cellOrBlank(editor, sheet, row + down, column + across);
      editor.putCell(sheet, restyled(editor, covered, look));
    }
}
