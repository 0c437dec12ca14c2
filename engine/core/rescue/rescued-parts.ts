// What can still be read of the parts in a file whose zip is broken or cut short.
import { strFromU8, strToU8 } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { permitted } from '#core/xml/entities.ts';
import { type EntryContent, entryContent, type InflationBudget } from './entry-content.ts';
import { type LocalEntry, walkLocalEntries } from './local-entries.ts';
import { mendedData, type RepairBudget } from './wrong-bit.ts';

/** Parts by their names. */
export type Parts = Map<string, Uint8Array>;

export interface RescuedParts {
  readonly parts: Parts;
  /** Texts in which something may be wrong, as distinct from those that only end too soon. */
  readonly damaged: ReadonlySet<string>;
  /** Parts that are in the file and can't be read. */
  readonly lost: readonly string[];
}

const largestPackage = 1024 * 1024 * 1024;
const largestEntry = 512 * 1024 * 1024;
/** Some seconds of trials: whoever has a file repaired waits for them. Pictures don't tell where they are wrong. */
const triedForTexts = 1024 * 1024 * 1024;
const triedForOthers = 64 * 1024 * 1024;
const text = /\.(?:xml|rels|vml)$/i;

/** Fails with `OverBudget` when the file holds more than a rescue may inflate. */
export function rescuedParts(bytes: Uint8Array): RescuedParts {
  const budget: InflationBudget = { left: largestPackage, entry: largestEntry };
  const ofTexts: RepairBudget = { inflatedBytes: triedForTexts };
  const ofOthers: RepairBudget = { inflatedBytes: triedForOthers };
  const parts: Parts = new Map();
  const damaged = new Set<string>();
  const lost = new Set<string>();
  walkLocalEntries(bytes, entry => {
    const { name } = entry;
    if (name.endsWith('/')) return true;
    const content = mendedContent(entry, entryContent(entry, budget), text.test(name) ? ofTexts : ofOthers);
    if (content?.isSound) {
      // The later of two entries with one name is the newer one.
      parts.set(name, content.bytes);
      damaged.delete(name);
    } else if (!content?.bytes.length || !text.test(name)) lost.add(name);
    else if (!parts.has(name)) {
      parts.set(name, strToU8(withSoundHead(permitted(decodeXmlPart(content.bytes)))));
      if (!entry.isCut) damaged.add(name);
    }
    return content?.isSound ?? false;
  });
  return { parts, damaged, lost: [...lost].filter(name => !parts.has(name)) };
}

/** A single wrong bit costs nothing. */
function mendedContent(
  entry: LocalEntry,
  content: EntryContent | undefined,
  trials: RepairBudget,
): EntryContent | undefined {
  const { flags, crc, size, isCut } = entry;
  if (content?.isSound || isCut || crc < 0 || (flags & 1) !== 0 || size > largestEntry) return content;
  const bytes = mendedData({ ...entry, crc: crc >>> 0 }, trials);
  return bytes ? { bytes, isSound: true } : content;
}

/** A wrong letter there has other programs refuse the whole text. */
const withSoundHead = (xml: string) =>
  xml.replace(/^.*?(?=<[a-z])/is, '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n');

/** Whether a part holds shapes that lie on a chart. */
export const isChartDrawing =
  (parts: Parts) =>
  (name: string): boolean =>
    /\/drawings\/[^/]+\.xml$/i.test(name) &&
    /<(?:\w+:)?userShapes[\s>]/.test(strFromU8(parts.get(name)!.subarray(0, 2000)));

/** How the part is spelled that this name means; the name itself for one that isn't there. */
export function spellingIn(parts: ReadonlyMap<string, unknown>): (name: string) => string {
  const spellings = new Map([...parts.keys()].map(name => [name.toLowerCase(), name]));
  return name => spellings.get(name.toLowerCase()) ?? name;
}
