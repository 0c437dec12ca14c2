// A sheet of the new workbook, element by element in the order in which they are stored.
import { tried, u16 } from '#legacy/shared/bytes.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRelations } from '#legacy/shared/part-relations.ts';
import { conditionalFormats } from '#legacy/workbook/conditions/conditions.ts';
import type { OldBook } from '#legacy/workbook/read/book.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { columnsMarkup, mergedCells, sheetData, usualSizes } from './cells.ts';
import { bookPalette } from './colors.ts';
import { sheetViewsByName } from './custom-views.ts';
import { autoFilter } from './filters.ts';
import { hyperlinks } from './links.ts';
import { pageElements } from './page.ts';
import { sheetProtection } from './protection.ts';
import type { Styles } from './styles.ts';
import { dataValidations } from './validation.ts';
import { sheetViews } from './view.ts';

export interface SheetWriting {
  readonly book: OldBook;
  /**
   * Shared and changed while the sheet is written: cells and conditional formats ask it for
   * numbers, and it adds what it doesn't know yet. The stylesheet therefore has to be written
   * after the sheets that use it.
   */
  readonly styles: Styles;
  readonly isFront: boolean;
  readonly relations: PartRelations;
  readonly leftOut: LeftOut;
  /** What a name of the sheet stands for, by its small letters. */
  readonly areaOf: (name: string) => string | undefined;
  /** The cells of its AutoFilter. */
  readonly filteredArea: string | undefined;
  /** Names the parts with what lies on the sheet. */
  readonly drawings: string;
}

const worksheetStart =
  '<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">';

/**
 * The elements are functions, so that each runs within its own `tried` and one that fails becomes
 * an empty string. Their order in the list is both the order of the calls and that of the markup,
 * so a new element must be put in its proper place.
 */
export function worksheet(sheet: SheetRecords, writing: SheetWriting): string {
  const { book, styles, isFront, relations, leftOut, drawings, filteredArea, areaOf } = writing;
  const elements: readonly (() => string)[] = [
    () => sheetProperties(sheet),
    () => sheetViews(sheet, isFront),
    () => usualSizes(sheet),
    () => columnsMarkup(sheet, styles),
    () => sheetData(sheet, book.texts.length, styles),
    () => sheetProtection(sheet),
    () => autoFilter(sheet, filteredArea),
    () => sheetViewsByName(sheet.views, book, areaOf),
    () => mergedCells(sheet),
    () =>
      conditionalFormats(sheet, {
        context: book.context,
        palette: bookPalette(book.palette),
        // Wrapped in functions, since `formatCode` and `differential` read private fields and
        // would fail if they were passed on without their object.
        numberFormat: index => styles.formatCode(index),
        differential: markup => styles.differential(markup),
        leftOut,
      }),
    () => dataValidations(sheet, book.context, leftOut),
    () => hyperlinks(sheet, relations),
    ...pageElements(sheet),
  ];
  // A damaged record costs what it tells, and nothing else.
  const written = elements.map(write => tried(write) ?? '').join('');
  // `drawings` is finished markup and goes behind all the other elements.
  return `${worksheetStart}${written}${drawings}</worksheet>`;
}

function sheetProperties(sheet: SheetRecords): string {
  const options = sheet.data(sheetRecord.options);
  // The default has the bits 0x40 and 0x80 set, so a sheet without this record gets no outline
  // attributes. Bit 1 isn't among them, which is why `autoPageBreaks` below asks for the record
  // itself too.
  const flags = options ? u16(options, 0) : 0xc0;
  const outline = attributes({
    applyStyles: (flags & 0x20) !== 0,
    summaryBelow: flags & 0x40 ? undefined : 0,
    summaryRight: flags & 0x80 ? undefined : 0,
  });
  const page = attributes({
    autoPageBreaks: flags & 1 || !options ? undefined : 0,
    fitToPage: (flags & 0x100) !== 0,
  });
  const tab = sheet.data(sheetRecord.tab);
  // The low seven bits are a color number, and 0x7f stands in where the record is missing or too
  // short. Numbers from 64 on give no tab color: 10 is written as `indexed="10"`, 127 not at all.
  const color = tab && tab.length >= 20 ? u16(tab, 16) & 0x7f : 0x7f;
  const elements = [
    color < 64 ? `<tabColor indexed="${color}"/>` : '',
    outline && `<outlinePr${outline}/>`,
    page && `<pageSetUpPr${page}/>`,
  ].join('');
  // An empty string stays empty here, so a sheet with nothing unusual gets no `sheetPr`.
  return elements && `<sheetPr>${elements}</sheetPr>`;
}
