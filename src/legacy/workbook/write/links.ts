// Links of cells: to the web, to files and to places in the workbook.
import { escapeXml } from '#core/xml/entities.ts';
import { tried, utf16 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRelations } from '#legacy/shared/part-relations.ts';
import { readStoredLink, type StoredLink } from '#legacy/shared/stored-links.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { rangeOfWords } from './ranges.ts';

/**
 * Turns the link records of a sheet into hyperlink elements. The hyperlinks function first gathers
 * the tips, which have records of their own, then reads each link by readHyperlink and finds its
 * tip by the text of the range. An outside address is registered with the relations of the part
 * and named by its id, while a place in the workbook is written straight into the element. A link
 * that can't be read is left out without harm to the others.
 */
export interface Hyperlink extends StoredLink {
  readonly ref: string;
}

/**
 * Cuts at the first zero character; the s flag lets the dot match line breaks, so that they go
 * too.
 */
const toEnd = (text: string) => text.replace(/\0.*$/s, '');

/** Nothing for a link that leads nowhere, or in a way that nobody knows. */
export function readHyperlink(data: Uint8Array): Hyperlink | undefined {
  const link = readStoredLink(data, 24);
  if (!link) return undefined;
  const { display, ...leads } = link;
  // A display text that only repeats the target or the location says nothing new and is dropped.
  const isNews = display && display !== leads.target && display !== leads.location;
  return { ref: rangeOfWords(data, 0), ...(isNews && { display }), ...leads };
}

export function hyperlinks(sheet: PartRecords, relations: PartRelations): string {
  const tips = new Map(
    sheet.all(sheetRecord.linkTip).flatMap(({ data }) => {
      const tip = tried(() => toEnd(utf16(data, 10, (data.length - 10) >> 1)));
      return tip ? [[rangeOfWords(data, 2), tip] as const] : [];
    }),
  );
  const elements = sheet.all(sheetRecord.link).flatMap(record => {
    const link = tried(() => readHyperlink(joinedData(record)));
    if (!link) return [];
    const { ref, target, location, display } = link;
    const text = (value: string | undefined) => value && escapeXml(escapedText(value));
    // A place may stand behind the address.
    const [, address, place] = /^([^#]*)#?(.*)$/s.exec(target ?? '')!;
    // The address ends at the first #. 'book.xls#Sheet2!A1' gives a relation to 'book.xls' and the
    // location 'Sheet2!A1'; '#top' needs no relation. The link's own location goes before a place
    // found this way.
    const values = attributes({
      ref,
      'r:id': address ? relations.outside('hyperlink', address) : undefined,
      location: text(location || place || undefined),
      tooltip: text(tips.get(ref)),
      display: text(display),
    });
    return [`<hyperlink${values}/>`];
  });
  return elements.length > 0 ? `<hyperlinks>${elements.join('')}</hyperlinks>` : '';
}
