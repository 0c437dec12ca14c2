// Writes parts as a zip file: what a save did not touch is copied as it lay in the file it came from.
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { deflateAhead } from '#core/zip/deflate-ahead.ts';
import { CompactFile, DistantData, type FileWithGaps, wholeFile } from '#core/zip/distant-data.ts';
import { entryFor, type StoredData } from '#core/zip/entries.ts';
import { LazyPart } from './lazy-part.ts';

/** One version of a part. Replacing a part stores another object, so identity tells what changed. */
export type PartVersion = LazyPart | PartBytes;

/** Part names to versions, in the order of the file. */
export type PartVersions = Readonly<Record<string, PartVersion>>;

/** The first moment that a zip file can tell, which Office gives every entry: equal parts then give equal files. */
export const entryTime = 0x0021_0000;

const localLength = 30;
const centralLength = 46;
const endLength = 22;
const utf8Name = 0x0800;

/** The bytes of a zip file that holds the parts; `time` is the MS-DOS date and time of every entry. */
export function zipParts(parts: PartVersions, time = entryTime): Uint8Array {
  return wholeFile(zipPartsWithGaps(parts, time));
}

/** As `zipParts`, without bringing distant data here. */
function zipPartsWithGaps(parts: PartVersions, time: number): FileWithGaps {
  const files = Object.entries(parts).map(([name, version]) => [name, storedData(version)] as const);
  return zipWithGaps(new Map(files), time);
}

/** The bytes of a zip file with these entries, in their order. */
export function zipEntries(files: ReadonlyMap<string, StoredData>, time: number): Uint8Array {
  return wholeFile(zipWithGaps(files, time));
}

/** As `zipEntries`, without bringing distant data here. */
export function zipWithGaps(files: ReadonlyMap<string, StoredData>, time: number): FileWithGaps {
  const encoder = new TextEncoder();
  const entries = Array.from(files, ([text, stored]) => {
    const name = encoder.encode(text);
    if (name.length > 0xffff) throw new Error('filename too long');
    return { name, flags: name.length > text.length ? utf8Name : 0, stored };
  });
  const dataBytes = entries.reduce(
    (sum, each) => sum + localLength + each.name.length + each.stored.data.length,
    0,
  );
  const centralBytes = entries.reduce((sum, each) => sum + centralLength + each.name.length, 0);
  if (dataBytes > 0xffff_ffff || entries.length > 0xffff)
    throw new Error('The package is too large for a zip file');
  const distantBytes = entries.reduce(
    (sum, { stored: { data } }) => sum + (data instanceof DistantData ? data.length : 0),
    0,
  );
  const file = new Uint8Array(dataBytes - distantBytes + centralBytes + endLength);
  const view = new DataView(file.buffer);
  const gaps = new Map<number, DistantData>();
  let at = 0;
  /** So much of the file lies elsewhere up to here. */
  let distant = 0;
  let central = dataBytes - distantBytes;
  for (const { name, flags, stored } of entries) {
    const offset = at + distant;
    view.setUint32(at, 0x04034b50, true);
    writeFields(view, at + 4, flags, time, stored, name.length);
    file.set(name, at + localLength);
    const place = at + localLength + name.length;
    at = place;
    if (stored.data instanceof DistantData) {
      gaps.set(place + distant, stored.data);
      distant += stored.data.length;
    } else {
      file.set(stored.data, place);
      at += stored.data.length;
    }

    view.setUint32(central, 0x02014b50, true);
    view.setUint16(central + 4, 20, true);
    writeFields(view, central + 6, flags, time, stored, name.length);
    view.setUint32(central + 42, offset, true);
    file.set(name, central + centralLength);
    central += centralLength + name.length;
  }
  view.setUint32(central, 0x06054b50, true);
  view.setUint16(central + 8, entries.length, true);
  view.setUint16(central + 10, entries.length, true);
  view.setUint32(central + 12, centralBytes, true);
  view.setUint32(central + 16, dataBytes, true);
  return new CompactFile(file, gaps);
}

/** The fields that an entry's own header and its header in the directory share, from "version needed" on. */
function writeFields(
  view: DataView,
  at: number,
  flags: number,
  time: number,
  stored: StoredData,
  name: number,
) {
  view.setUint16(at, 20, true);
  view.setUint16(at + 2, flags, true);
  view.setUint16(at + 4, stored.method, true);
  view.setUint32(at + 6, time, true);
  view.setUint32(at + 10, stored.crc, true);
  view.setUint32(at + 14, stored.data.length, true);
  view.setUint32(at + 18, stored.size, true);
  view.setUint16(at + 22, name, true);
}

function storedData(version: PartVersion): StoredData {
  return version instanceof LazyPart ? version.zipEntry() : entryFor(version);
}

/**
 * As `zipParts`, in slices between which the event loop gets its turns; large parts are compressed and
 * checked on workers where there are any. The parts must not change meanwhile.
 */
export async function zipPartsAsync(
  parts: PartVersions,
  time = entryTime,
  options: SliceOptions = {},
): Promise<FileWithGaps> {
  const versions = Object.values(parts);
  const onWorkers = versions.map(version =>
    version instanceof LazyPart ? version.crcOnWorker() : deflateAhead(version, options),
  );
  await Promise.all(onWorkers);
  options.signal?.throwIfAborted();
  for (const version of versions)
    if (version instanceof LazyPart) await version.prepareZipEntry(options.yield);
  const rest = versions.values();
  await inSlices(() => {
    const { value: version, done } = rest.next();
    if (!done) storedData(version);
    return !done;
  }, options);
  return zipPartsWithGaps(parts, time);
}
