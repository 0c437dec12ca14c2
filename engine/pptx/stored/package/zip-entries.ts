// The entries of a presentation's file, and how one is read.
import { inflate } from '#core/bytes/codecs.ts';
import { decodeXmlPart, utf8XmlPart } from '#core/bytes/utf8-part.ts';
import { readableData } from '#core/part/part-stream.ts';
import type { RepairBudget } from '#core/rescue/wrong-bit.ts';
import { readableXml } from '#core/xml/readable.ts';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import { rememberEntry } from '#core/zip/entries.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { relsPathFor, sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { StoredNames } from './careless-links.ts';
import { damageOfPart, noteDamagedPart } from './damage-marks.ts';
import { canonicalPartPath } from './part-map.ts';
import { checkedPart } from './repair-entry.ts';

/** By the names of parts; bytes that are no zip file fail. Folders are left out. */
export function partEntries(file: FileContent): Map<string, ZipEntry> {
  const entries = readZipDirectory(file).filter(({ name }) => !name.endsWith('/'));
  const names = new StoredNames(entries.map(({ name }) => canonicalPartPath(name)));
  return new Map(entries.map(entry => [linksName(names, canonicalPartPath(entry.name)), entry]));
}

/** Relationships are named as the part that has them. */
function linksName(names: StoredNames, name: string): string {
  const owner = sourcePartPathForRelsPath(name);
  return owner === undefined ? name : relsPathFor(names.spelling(owner));
}

/** A part's name for its entry's name. */
function partNameOf(entryName: string): string {
  return entryName.startsWith('/') ? entryName : `/${entryName}`;
}

/** A deck opens without its pictures, fonts and embedded files. */
const dispensable = /\/(?:media|fonts|embeddings)\/|\/thumbnail\./i;

/**
 * The bytes of an entry, checked and mended where that is possible; a save of these very bytes copies the entry.
 * Nothing for a picture, font or embedded file that can't be read. Any other damaged part gives what can be read of it, so
 * that one slide doesn't keep the others from being opened.
 */
export function readEntry(entry: ZipEntry, budget: RepairBudget): Uint8Array | undefined {
  const { method, data, size } = entry;
  const part = partNameOf(entry.name);
  if (method !== 0 && method !== 8) throw new Error(`${part} is compressed in a way that can't be read`);
  let inflated: Uint8Array;
  try {
    inflated = method === 0 ? data : inflate(data, size);
  } catch {
    const mended = checkedPart(new Uint8Array(), entry, budget);
    if (mended.length > 0) return mended;
    if (dispensable.test(part)) return undefined;
    const text = readableXml(decodeXmlPart(readableData(entry)));
    const beginning = new TextEncoder().encode(text);
    noteDamagedPart(beginning, 'damaged');
    return beginning;
  }
  const checked = checkedPart(inflated, entry, budget);
  const bytes = utf8XmlPart(part, checked);
  const damage = damageOfPart(checked);
  if (damage !== undefined) noteDamagedPart(bytes, damage);
  else rememberEntry(bytes, { method, data, size }, entry.crc);
  return bytes;
}
