// Links of cells: to the web, to files and to places in the workbook.
import { escapeXml } from '#core/xml/entities.ts';
import { stretch, tried, u16, u32, utf16 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRelations } from '#legacy/shared/part-relations.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { rangeOfWords } from './ranges.ts';

export interface Hyperlink {
  readonly ref: string;
  readonly display?: string;
  /** An address, or the path of a file. */
  readonly target?: string;
  readonly location?: string;
}

const URL_MONIKER = 'e0c9ea79f9bace118c8200aa004ba90b';
const FILE_MONIKER = '0303000000000000c000000000000046';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
const toEnd = (text: string) => text.replace(/\0.*$/s, '');

/** Which parts a link has. */
const has = { target: 1, location: 8, display: 0x10, frame: 0x80, plainTarget: 0x100 } as const;

/** Nothing for a link that leads nowhere, or in a way that nobody knows. */
export function readHyperlink(data: Uint8Array): Hyperlink | undefined {
  const flags = u32(data, 28);
  let at = 32;
  const text = () => {
    const letters = u32(data, at);
    at += 4 + letters * 2;
    return toEnd(utf16(data, at - letters * 2, letters));
  };
  const display = flags & has.display ? text() : undefined;
  if (flags & has.frame) text();
  let target: string | undefined;
  if (flags & has.target) {
    if (flags & has.plainTarget) target = text();
    else {
      const moniker = readMoniker(data, at);
      if (!moniker) return undefined;
      target = moniker.target;
      at = moniker.end;
    }
  }
  const location = flags & has.location ? text() : undefined;
  if (!target && !location) return undefined;
  const isNews = display && display !== target && display !== location;
  return {
    ref: rangeOfWords(data, 0),
    ...(isNews && { display }),
    ...(target && { target }),
    ...(location && { location }),
  };
}

function readMoniker(
  data: Uint8Array,
  at: number,
): { readonly target: string; readonly end: number } | undefined {
  const kind = hex(stretch(data, at, 16));
  if (kind === URL_MONIKER) {
    const bytes = u32(data, at + 16);
    return { target: toEnd(utf16(data, at + 20, bytes >> 1)), end: at + 20 + bytes };
  }
  if (kind !== FILE_MONIKER) return undefined;
  const up = '../'.repeat(Math.min(u16(data, at + 16), 64));
  const letters = u32(data, at + 18);
  let path = toEnd(Buffer.from(stretch(data, at + 22, letters)).toString('latin1'));
  let end = at + 22 + letters + 24;
  const more = u32(data, end);
  end += 4;
  if (more > 0) {
    path = toEnd(utf16(data, end + 6, u32(data, end) >> 1));
    end += more;
  }
  return { target: up + path, end };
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
