// Which stored cell formats a workbook still uses: new ones may take the places of all others.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { FormatUsage } from '#xlsx/package/free-places.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const formatAttribute = /\s(?:s|style)=["'](\d+)["']/g;
const phoneticFont = /phoneticPr\s[^<>]*?fontId=["'](\d+)["']/g;

/** Nothing where a part can't be read: then everything counts as used. */
export function usedFormats(parts: WorkbookParts, book: Workbook): FormatUsage | undefined {
  const { sheets, otherSheets, formats: known } = book;
  const formats = new Set<number>();
  const fonts = new Set<number>();
  const use = (format: number) => {
    formats.add(format);
    // What an edit made of a stored format is written with all that this one says.
    const made = known.madeFrom(format);
    if (made) formats.add(made.base);
  };
  try {
    for (const { part, cells, rowStyles, columnStyles } of sheets) {
      cells.forEachFormat(use);
      for (const { value } of [...rowStyles.runs(), ...columnStyles.runs()]) use(value);
      const phonetic = parts.has(part) ? first(sheetMarkup(parts.bytes(part)).root, 'phoneticPr') : undefined;
      if (phonetic) fonts.add(Number(attribute(phonetic, 'fontId')));
    }
    for (const { part } of otherSheets) {
      const text = parts.text(part);
      for (const [, format] of text.matchAll(formatAttribute)) formats.add(Number(format));
      for (const [, font] of text.matchAll(phoneticFont)) fonts.add(Number(font));
    }
    const texts = parts.related(book.part, 'sharedStrings');
    for (const [, font] of (texts ? parts.text(texts) : '').matchAll(phoneticFont)) fonts.add(Number(font));
  } catch {
    return undefined;
  }
  // Reports name number formats by their ids.
  const namesNumbers = parts.partNames().some(part => /pivot/i.test(part));
  return { formats, fonts, namesNumbers };
}
