// A workbook as a web page: a main file, and a folder beside it with a page for each sheet that can be seen.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CellLook } from '#xlsx/display/cell-text.ts';
import { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { fileList, mainPage, tabStrip } from './frames.ts';
import { type PagePicture, StyleSheet, sheetPage } from './sheet-page.ts';

export interface WebPage {
  readonly main: string;
  /** Those of the folder, by their names. */
  readonly files: Readonly<Record<string, string>>;
}

export interface WebPageOptions {
  /** The name of the main file, such as `Plan.htm`. */
  readonly file: string;
  readonly text: CellLook;
  readonly locale: string;
  /** In pixels at 100 %. */
  readonly geometry: (sheet: Sheet) => SheetGeometry;
  /** Over the cells; their files lie in the folder, too. */
  readonly pictures: (sheet: Sheet) => readonly PagePicture[];
}

/**
 * Counted over all visible sheets together. A single sheet of 20,000 rows by 100 columns just
 * reaches it and still passes.
 */
const mostCells = 2_000_000;

/**
 * Only the last extension is cut off: `My plan #1.htm` gives `My plan #1_files`. A name without a
 * dot is kept whole.
 */
const folderOf = (file: string): string => `${file.replace(/\.[^.]*$/, '')}_files`;

export function webPage(book: Workbook, options: WebPageOptions): WebPage {
  const { file, text, locale, geometry, pictures } = options;
  const shown = book.sheets.filter(({ state }) => state === 'visible');
  // Counts the rectangle up to the last used row and column, blanks included, since the table has
  // a place for each of them. The check comes before any page is built, so a workbook that is too
  // large fails early.
  const cells = shown.reduce((sum, sheet) => {
    const { rows, columns } = sheet.cells.usedBounds();
    return sum + rows * columns;
  }, 0);
  if (cells > mostCells) throw new UserFacingError(tr('The workbook is too large for a web page.'));
  // Shared by all pages, because they link to the same stylesheet.css and a class must mean the
  // same look in each.
  const styles = new StyleSheet();
  // Numbered by place among the visible sheets, starting at 001. The pages below find their file
  // by the same index, so both must run over the same list.
  const sheets = shown.map(({ name }, at) => ({ name, file: `sheet${String(at + 1).padStart(3, '0')}.htm` }));
  const images: string[] = [];
  const pages = shown.map((sheet, at) => {
    const own = pictures(sheet);
    // Collected while the pages are made, for the file list written at the end.
    images.push(...own.map(each => each.file));
    const source = new CellSource(book, sheet, new RuleKeeper(locale, false).of(book, sheet));
    const page = sheetPage(book, sheet, {
      cells: source,
      geometry: geometry(sheet),
      text,
      styles,
      pictures: own,
    });
    return [sheets[at]!.file, page] as const;
  });
  const folder = folderOf(file);
  const { link, followed } = themeColors(book);
  // The pages are complete by now, so the stylesheet knows every class they use and the list of
  // pictures is full. Asking for the styles before the pages would leave out their classes.
  return {
    main: mainPage(file.replace(/\.[^.]*$/, ''), folder, sheets),
    files: {
      ...Object.fromEntries(pages),
      'stylesheet.css': styles.text(link, followed),
      'tabstrip.htm': tabStrip(file, folder, sheets),
      'filelist.xml': fileList(file, [...sheets.map(each => each.file), ...images]),
    },
  };
}

/** Those of links, in six digits each. */
export function themeColors({ package: source, part }: Pick<Workbook, 'package' | 'part'>): {
  readonly link: string;
  readonly followed: string;
} {
  const theme = source.related(part, 'theme');
  // Without a theme part this stays undefined, and both colors then fall back to the usual ones.
  const elements = theme && source.has(theme) ? child(source.xml(theme), 'themeElements') : undefined;
  const scheme: XmlNode | undefined = child(elements, 'clrScheme');
  const color = (name: string, usual: string) => {
    const value = attr(child(child(scheme, name), 'srgbClr'), 'val');
    // Anything but exactly six hexadecimal digits is refused, among them the missing value of a
    // color given in another way. What passes can stand in the stylesheet right after a number
    // sign.
    return /^[\dA-F]{6}$/i.test(value) ? value : usual;
  };
  return { link: color('hlink', '0563C1'), followed: color('folHlink', '954F72') };
}
