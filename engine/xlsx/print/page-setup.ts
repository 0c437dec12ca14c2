// How a worksheet is printed, as its part and the workbook's names tell it.
import { remembered, rememberedPairs } from '#core/lists/remembered.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { usesLetterPaper } from '#formats/locale/paper.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { lastColumn, lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { paperSizes } from './paper-sizes.ts';

/** In points. */
export interface Margins {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  readonly header: number;
  readonly footer: number;
}

/** `margin` gives each; the usual ones count in inches. */
export const marginsOf = (margin: (name: keyof Margins, usual: number) => number): Margins => ({
  top: margin('top', 0.75),
  bottom: margin('bottom', 0.75),
  left: margin('left', 0.7),
  right: margin('right', 0.7),
  header: margin('header', 0.3),
  footer: margin('footer', 0.3),
});

export interface HeaderFooter {
  readonly oddHeader: string;
  readonly oddFooter: string;
  readonly evenHeader: string;
  readonly evenFooter: string;
  readonly firstHeader: string;
  readonly firstFooter: string;
  readonly differentFirst: boolean;
  readonly differentOddEven: boolean;
  readonly scaleWithDoc: boolean;
  readonly alignWithMargins: boolean;
}

/** What is printed of notes and comments. */
export type PrintedNotes = 'none' | 'asDisplayed' | 'atEnd';

/** What is printed in the place of errors. */
export type PrintedErrors = 'displayed' | 'blank' | 'dash' | 'NA';

export interface PageSetup {
  /** In points, turned as the page is. */
  readonly paper: { readonly width: number; readonly height: number };
  readonly paperSize: number;
  readonly landscape: boolean;
  readonly margins: Margins;
  /** In percent; with `fit`, the most that it may be. */
  readonly scale: number;
  /** At most so many pages; 0 sets no limit. */
  readonly fit?: { readonly width: number; readonly height: number };
  readonly overThenDown: boolean;
  /** Without one, pages count on from the sheet that is printed before. */
  readonly firstPageNumber?: number;
  readonly gridlines: boolean;
  readonly headings: boolean;
  readonly centeredAcross: boolean;
  readonly centeredDown: boolean;
  readonly blackAndWhite: boolean;
  readonly notes: PrintedNotes;
  readonly errors: PrintedErrors;
  /** The last line before each break. */
  readonly rowBreaks: readonly number[];
  readonly columnBreaks: readonly number[];
  readonly printArea: readonly Range[];
  /** Lines that are printed again on every page. */
  readonly titleRows?: { readonly first: number; readonly last: number };
  readonly titleColumns?: { readonly first: number; readonly last: number };
  readonly headerFooter: HeaderFooter;
}

const inch = 72;
const a4 = 9;
/** What a stored setup means that names no paper. */
const letter = 1;

/** The number of the paper for sheets that name none. */
export const defaultPaper = (book: Workbook): number => book.defaultPaper ?? a4;

/** That of the person's region. */
export const regionalPaper = (locale: string): number => (usesLetterPaper(locale) ? letter : a4);

type SetBreaks = Pick<PageSetup, 'rowBreaks' | 'columnBreaks'>;

/** The rows and columns behind which somebody had a page end. Every painting asks for them. */
export function setBreaks(book: Workbook, sheet: Sheet): SetBreaks {
  const root = storedShell(book.package, sheet.part);
  return root ? breaksIn(root) : { rowBreaks: [], columnBreaks: [] };
}

const breaksIn = remembered((root: XmlNode): SetBreaks => {
  const breaks = (name: string) =>
    children(child(root, name), 'brk')
      .map(each => numberAttr(each, 'id', 0))
      .filter(id => id > 0);
  return { rowBreaks: breaks('rowBreaks'), columnBreaks: breaks('colBreaks') };
});

export function readPageSetup(book: Workbook, sheet: Sheet): PageSetup {
  const root = storedShell(book.package, sheet.part);
  const setup = child(root, 'pageSetup');
  const margins = child(root, 'pageMargins');
  const options = child(root, 'printOptions');
  const landscape = attr(setup, 'orientation') === 'landscape';
  const paperSize = setup ? numberAttr(setup, 'paperSize', letter) : defaultPaper(book);
  const [width, height] = customPaper(setup) ?? paperSizes[paperSize] ?? paperSizes[a4];
  const margin = (name: string, usual: number) => numberAttr(margins, name, usual) * inch;
  const flag = (node: XmlNode | undefined, name: string) => booleanAttr(node, name) ?? false;
  const fits = flag(child(child(root, 'sheetPr'), 'pageSetUpPr'), 'fitToPage');
  return {
    paper: landscape ? { width: height, height: width } : { width, height },
    paperSize,
    landscape,
    margins: marginsOf(margin),
    scale: fits ? 100 : Math.min(Math.max(numberAttr(setup, 'scale', 100), 10), 400),
    ...(fits && {
      fit: { width: numberAttr(setup, 'fitToWidth', 1), height: numberAttr(setup, 'fitToHeight', 1) },
    }),
    overThenDown: attr(setup, 'pageOrder') === 'overThenDown',
    ...firstPage(setup),
    gridlines: flag(options, 'gridLines'),
    headings: flag(options, 'headings'),
    centeredAcross: flag(options, 'horizontalCentered'),
    centeredDown: flag(options, 'verticalCentered'),
    blackAndWhite: flag(setup, 'blackAndWhite'),
    notes: oneOf(attr(setup, 'cellComments'), ['none', 'asDisplayed', 'atEnd']),
    errors: oneOf(attr(setup, 'errors'), ['displayed', 'blank', 'dash', 'NA']),
    ...setBreaks(book, sheet),
    ...printNames(book, sheet),
    headerFooter: readHeaderFooter(child(root, 'headerFooter')),
  };
}

/** The first of them stands for all that files say besides. */
function oneOf<Name extends string>(stored: string, names: readonly [Name, ...Name[]]): Name {
  return names.find(name => name === stored) ?? names[0];
}

/** The number is stored on its own, and counts only where it is switched on. */
export function firstPage(setup: XmlNode | undefined): Pick<PageSetup, 'firstPageNumber'> {
  return booleanAttr(setup, 'useFirstPageNumber')
    ? { firstPageNumber: numberAttr(setup, 'firstPageNumber', 1) }
    : {};
}

export function readHeaderFooter(node: XmlNode | undefined): HeaderFooter {
  const code = (name: string) => textContent(child(node, name));
  return {
    oddHeader: code('oddHeader'),
    oddFooter: code('oddFooter'),
    evenHeader: code('evenHeader'),
    evenFooter: code('evenFooter'),
    firstHeader: code('firstHeader'),
    firstFooter: code('firstFooter'),
    differentFirst: booleanAttr(node, 'differentFirst') ?? false,
    differentOddEven: booleanAttr(node, 'differentOddEven') ?? false,
    scaleWithDoc: booleanAttr(node, 'scaleWithDoc') ?? true,
    alignWithMargins: booleanAttr(node, 'alignWithMargins') ?? true,
  };
}

const units: Readonly<Record<string, number>> = {
  mm: 72 / 25.4,
  cm: 720 / 25.4,
  in: 72,
  pt: 1,
  pc: 12,
  pi: 12,
};

/** Both sides must be told. */
function customPaper(setup: XmlNode | undefined): readonly [number, number] | undefined {
  const length = (name: string) => {
    const found = /^(\d+(?:\.\d+)?)(mm|cm|in|pt|pc|pi)$/.exec(attrIfAny(setup, name) ?? '');
    return found ? Number(found[1]) * units[found[2]] : 0;
  };
  const [width, height] = [length('paperWidth'), length('paperHeight')];
  return width > 0 && height > 0 ? [width, height] : undefined;
}

export const printAreaName = '_xlnm.Print_Area';
export const printTitlesName = '_xlnm.Print_Titles';

function printNames(
  book: Workbook,
  sheet: Sheet,
): Pick<PageSetup, 'printArea' | 'titleRows' | 'titleColumns'> {
  const formulaOf = (name: string) =>
    book.names.find(each => each.sheet === sheet.id && each.name.toLowerCase() === name.toLowerCase())
      ?.formula ?? '';
  const areas = (name: string) => splitAreas(formulaOf(name)).flatMap(area => parseArea(area) ?? []);
  const formula = formulaOf(printAreaName);
  const written = formula.includes('(') ? [] : areas(printAreaName);
  const titles = areas(printTitlesName);
  const rows = titles.find(each => each.left === 1 && each.right === lastColumn);
  const columns = titles.find(each => each.top === 1 && each.bottom === lastRow);
  return {
    printArea: written.length > 0 ? written : calculatedAreas(book, sheet, formula),
    ...(rows && { titleRows: { first: rows.top, last: rows.bottom } }),
    ...(columns && { titleColumns: { first: columns.left, last: columns.right } }),
  };
}

/** A print area may follow from a formula, such as one that ends with the last filled row. */
function calculatedAreas(book: Workbook, sheet: Sheet, formula: string): readonly Range[] {
  return formula ? areasNow(book, `${sheet.id} ${formula}`, sheet, formula) : [];
}

const areasNow = rememberedPairs(
  (book: Workbook, _key: string, sheet: Sheet, formula: string): readonly Range[] =>
    (referencedAreas(book, sheet, formula) ?? []).flatMap(each =>
      each.sheet.id === sheet.id ? [each.range] : [],
    ),
);

/** The areas of a reference, also as some regions part them, without their sheets and dollar signs. */
export function splitAreas(formula: string): readonly string[] {
  const parts = formula.match(/(?:'(?:[^']|'')*'|[^,;'])+/g) ?? [];
  return parts
    .map(part =>
      part
        .slice(part.lastIndexOf('!') + 1)
        .replaceAll('$', '')
        .trim(),
    )
    .filter(Boolean);
}

/** Also whole rows and columns; nothing for what is no area. */
export function parseArea(text: string): Range | undefined {
  const rows = /^(\d+):(\d+)$/.exec(text);
  const columns = /^([A-Z]{1,3}):([A-Z]{1,3})$/i.exec(text);
  try {
    if (columns) return { ...parseRange(`${columns[1]}1:${columns[2]}1`), top: 1, bottom: lastRow };
    if (!rows) return parseRange(text);
    const [top, bottom] = [Number(rows[1]), Number(rows[2])].sort((one, other) => one - other);
    return top >= 1 && bottom <= lastRow ? { top, bottom, left: 1, right: lastColumn } : undefined;
  } catch {
    return undefined;
  }
}
