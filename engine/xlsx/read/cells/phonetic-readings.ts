// How texts are read aloud, where a workbook stores it: Japanese names and words with their kana.
import { remembered } from '#core/lists/remembered.ts';
import { attr, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { phoneticOfType } from '#xlsx/functions/text/kana.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { decodeXstring } from './shared-strings.ts';

/** The readings of shared texts by their index; texts without one are missing. */
export type Readings = ReadonlyMap<number, string>;

const none: Readings = new Map();

export function phoneticReadings({ package: source, part: workbookPart, strings }: Workbook): Readings {
  const part = source.related(workbookPart, 'sharedStrings');
  if (!part || !source.has(part)) return none;
  return readingsIn(source.partPeek(part), strings);
}

const readingsIn = remembered((bytes: Uint8Array, strings: Workbook['strings']): Readings => {
  const xml = new TextDecoder().decode(bytes);
  return /<(?:\w+:)?rPh\b/.test(xml) ? readAll(parseXmlText(xml), index => strings.plain(index)) : none;
});

function readAll(root: XmlNode, textOf: (index: number) => string): Readings {
  const readings = new Map<number, string>();
  children(root, 'si').forEach((item, index) => {
    const reading = readingOf(item, textOf(index));
    if (reading !== undefined) readings.set(index, reading);
  });
  return readings;
}

/** The text with each stretch that has kana replaced by them; nothing when none has. */
function readingOf(item: XmlNode, text: string): string | undefined {
  const runs = children(item, 'rPh').map(run => ({
    start: numberAttr(run, 'sb', -1),
    end: numberAttr(run, 'eb', -1),
    kana: decodeXstring(textContent(child(run, 't'))),
  }));
  if (runs.length === 0) return undefined;
  const properties = child(item, 'phoneticPr');
  const script = properties ? (attr(properties, 'type') ?? 'fullwidthKatakana') : 'noConversion';
  let reading = '';
  let at = 0;
  for (const { start, end, kana } of runs.sort((one, other) => one.start - other.start)) {
    if (start < at || end < start || end > text.length) continue;
    reading += text.slice(at, start) + phoneticOfType(kana, script);
    at = end;
  }
  return reading + text.slice(at);
}
