// How a sheet is printed.
import { escapeText } from '#core/xml/entities.ts';
import { f64, u16 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { longText } from '#legacy/workbook/records/texts.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';

/**
 * Writes the print settings of a sheet: options, margins, paper, headers and footers, and page
 * breaks. pageElements and viewPageElements return functions that have yet to be called, so a
 * caller can guard each one and lose only the element that fails. The two differ only in order,
 * which the format fixes separately for sheets and custom views. chartPageMarkup is the shorter
 * way for chart sheets and shares margins, paper and headersAndFooters with the others. Each
 * writer looks up its own records and copes with missing ones.
 */
const isOn = (data: Uint8Array | undefined) => data !== undefined && data.length >= 2 && u16(data, 0) !== 0;

/** Everything from print options to page breaks, in the order in which it is stored. */
export const pageElements = (sheet: PartRecords): readonly (() => string)[] =>
  [printOptions, margins, pageSetup, headersAndFooters, breaks].map(write => () => write(sheet));

/** The same for a custom view, where they have another order. */
export const viewPageElements = (view: PartRecords): readonly (() => string)[] =>
  [breaks, margins, printOptions, pageSetup, headersAndFooters].map(write => () => write(view));

function printOptions(sheet: PartRecords): string {
  const values = attributes({
    horizontalCentered: isOn(sheet.data(sheetRecord.centerAcross)),
    verticalCentered: isOn(sheet.data(sheetRecord.centerDown)),
    headings: isOn(sheet.data(sheetRecord.printHeadings)),
    gridLines: isOn(sheet.data(sheetRecord.printGrid)),
  });
  return values && `<printOptions${values}/>`;
}

function margins(sheet: PartRecords): string {
  const inches = (data: Uint8Array | undefined, at: number, usual: number) => {
    // A margin is 8 bytes long; a missing or shorter record gives the usual value.
    const value = data && data.length >= at + 8 ? f64(data, at) : usual;
    // NaN fails both comparisons, so it also ends in the usual value, just like negative numbers
    // and those from 49 on.
    return value >= 0 && value < 49 ? value : usual;
  };
  // The margins of header and footer have no records of their own but stand in the page setup, at
  // 16 and 24.
  const setup = sheet.data(sheetRecord.pageSetup);
  const values = attributes({
    left: inches(sheet.data(sheetRecord.leftMargin), 0, 0.75),
    right: inches(sheet.data(sheetRecord.rightMargin), 0, 0.75),
    top: inches(sheet.data(sheetRecord.topMargin), 0, 1),
    bottom: inches(sheet.data(sheetRecord.bottomMargin), 0, 1),
    header: inches(setup, 16, 0.5),
    footer: inches(setup, 24, 0.5),
  });
  return `<pageMargins${values}/>`;
}

/** What the page of a chart sheet knows too; it has no cells to be scaled. */
function paper(setup: Uint8Array): Readonly<Record<string, string | number | boolean | undefined>> {
  const flags = u16(setup, 10);
  const has = (bit: number) => (flags & bit) !== 0;
  // The file says so when no printer ever filled these fields.
  const isSet = !has(4);
  const resolution = (at: number) => (isSet && u16(setup, at) > 0 ? u16(setup, at) : undefined);
  // The first page number is signed, and the two shifts restore its sign: 0xffff becomes -1. The
  // number of copies ends at byte 34, so shorter records go without it.
  return {
    paperSize: isSet && u16(setup, 0) > 0 ? u16(setup, 0) : undefined,
    firstPageNumber: has(0x80) ? (u16(setup, 4) << 16) >> 16 : undefined,
    orientation: isSet && !has(0x40) ? (has(2) ? 'portrait' : 'landscape') : undefined,
    blackAndWhite: has(8),
    draft: has(0x10),
    useFirstPageNumber: has(0x80),
    horizontalDpi: resolution(12),
    verticalDpi: resolution(14),
    copies: isSet && setup.length >= 34 && u16(setup, 32) > 1 ? u16(setup, 32) : undefined,
  };
}

/**
 * Place 0 is undefined because showing errors as they are is the default.
 */
const errorSigns = [undefined, 'blank', 'dash', 'NA'];

function pageSetup(sheet: PartRecords): string {
  const setup = sheet.data(sheetRecord.pageSetup);
  if (!setup) return '';
  const flags = u16(setup, 10);
  // A fit to 1 page is the default and is left out below, but 0 has to be written, as it leaves
  // that direction free.
  const [scale, across, down] = [u16(setup, 2), u16(setup, 6), u16(setup, 8)];
  // The spread comes first, and the keys after it add what only sheets with cells have. The scale
  // counts only from 10 to 400 and when bit 4 is clear. For errors, flags of 0x800 give place 2,
  // 'dash'.
  const values = attributes({
    ...paper(setup),
    scale: (flags & 4) === 0 && scale !== 100 && scale >= 10 && scale <= 400 ? scale : undefined,
    fitToWidth: across === 1 ? undefined : across,
    fitToHeight: down === 1 ? undefined : down,
    pageOrder: flags & 1 ? 'overThenDown' : undefined,
    cellComments: flags & 0x20 ? (flags & 0x200 ? 'atEnd' : 'asDisplayed') : undefined,
    errors: errorSigns[(flags >> 10) & 3],
  });
  return values && `<pageSetup${values}/>`;
}

/** The same for a sheet that is one chart. */
export function chartPageMarkup(sheet: PartRecords): string {
  const setup = sheet.data(sheetRecord.pageSetup);
  const values = setup ? attributes(paper(setup)) : '';
  return margins(sheet) + (values && `<pageSetup${values}/>`) + headersAndFooters(sheet);
}

const textAt = (data: Uint8Array | undefined) => (data && data.length > 3 ? longText(data, 0).text : '');

function headersAndFooters(sheet: PartRecords): string {
  // The elements are written in the order in which the keys are added here, and the format wants
  // the odd ones first, then even, then first page.
  const texts: Record<string, string> = {
    oddHeader: textAt(sheet.data(sheetRecord.header)),
    oddFooter: textAt(sheet.data(sheetRecord.footer)),
  };
  const more = sheet.data(sheetRecord.moreHeaders);
  // Without the record, both bits for scaling and aligning count as set, which is the default of
  // the format.
  const flags = more ? u16(more, 28) : 0xc;
  if (more) {
    // Four lengths stand at 30, 32, 34 and 36, and the texts follow from 38 on.
    let at = 38;
    for (const [index, name] of ['evenHeader', 'evenFooter', 'firstHeader', 'firstFooter'].entries()) {
      // A length of 0 means that no text is stored, so the position must not move. If only
      // evenFooter has a length, its text is the one at 38.
      if (u16(more, 30 + index * 2) === 0) continue;
      const { text, end } = longText(more, at);
      texts[name] = text;
      at = end;
    }
  }
  const values = attributes({
    differentOddEven: (flags & 1) !== 0,
    differentFirst: (flags & 2) !== 0,
    scaleWithDoc: flags & 4 ? undefined : 0,
    alignWithMargins: flags & 8 ? undefined : 0,
  });
  const elements = Object.entries(texts)
    .filter(([, text]) => text)
    .map(([name, text]) => `<${name}>${escapeText(escapedText(text))}</${name}>`);
  // The element is needed even without any text when one of the options differs from its default.
  return elements.length > 0 || values ? `<headerFooter${values}>${elements.join('')}</headerFooter>` : '';
}

function breaks(sheet: PartRecords): string {
  const list = (type: number, name: string, max: number) => {
    const data = sheet.data(type);
    if (!data) return '';
    // The stored count is held to what the record has room for: 14 bytes hold two entries of 6,
    // even if the count says 5.
    const count = Math.min(u16(data, 0), Math.floor((data.length - 2) / 6));
    // A break at 0 would stand before the first row or column, where nothing can be parted, so it
    // is dropped.
    const places = Array.from({ length: count }, (_, index) => u16(data, 2 + index * 6)).filter(Boolean);
    const elements = places.map(id => `<brk id="${id}" max="${max}" man="1"/>`).join('');
    return (
      elements &&
      `<${name} count="${places.length}" manualBreakCount="${places.length}">${elements}</${name}>`
    );
  };
  // A row break runs across the columns and a column break down the rows, so each takes the last
  // place of the other direction, counted from 0.
  return (
    list(sheetRecord.rowBreaks, 'rowBreaks', 16_383) + list(sheetRecord.columnBreaks, 'colBreaks', 1_048_575)
  );
}
