// Reads compound files: the little file systems in which the 97-2003 documents and encrypted packages lie.
import { joinArrays } from '#core/bytes/join-arrays.ts';

const signature = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const endOfChain = 0xfffffffe;
const noEntry = 0xffffffff;
const entryBytes = 128;

/** A storage (a folder) or a stream (a file). */
export interface CompoundEntry {
  /** The names from the root down, joined with "/". */
  readonly path: string;
  readonly kind: 'storage' | 'stream';
  readonly size: number;
  readonly start: number;
  /** The number of the program that made a storage, in 16 bytes. */
  readonly program: Uint8Array;
}

/** Whether bytes begin as a compound file does. */
export function isCompoundFile(bytes: Uint8Array): boolean {
  return signature.every((byte, index) => bytes[index] === byte);
}

/** The entries of a compound file by path. Fails on bytes that are none, and on a damaged directory. */
export class CompoundFile {
  readonly #bytes: Uint8Array;
  readonly #view: DataView;
  readonly #sectorBytes: number;
  readonly #miniSectorBytes: number;
  readonly #miniStreamBelow: number;
  readonly #sectors: Uint32Array;
  readonly #miniSectors: Uint32Array;
  readonly #miniStream: Uint8Array;
  readonly entries: ReadonlyMap<string, CompoundEntry>;

  constructor(bytes: Uint8Array) {
    if (!isCompoundFile(bytes) || bytes.length < 512) throw damaged();
    this.#bytes = bytes;
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const [sectorShift, miniShift] = [this.#view.getUint16(30, true), this.#view.getUint16(32, true)];
    if (sectorShift < 7 || sectorShift > 16 || miniShift >= sectorShift) throw damaged();
    this.#sectorBytes = 1 << sectorShift;
    this.#miniSectorBytes = 1 << miniShift;
    this.#miniStreamBelow = this.#view.getUint32(56, true);
    this.#sectors = this.#readSectorTable();
    const directory = this.#chain(this.#view.getUint32(48, true));
    const root = entryAt(directory, 0);
    this.#miniSectors = words(this.#chain(this.#view.getUint32(60, true)));
    this.#miniStream = this.#chain(root.start, root.size);
    this.entries = this.#readDirectory(directory, root.child);
  }

  /** Whether there is a stream of that path. */
  has(path: string): boolean {
    return this.entries.get(path)?.kind === 'stream';
  }

  /** The bytes of a stream; fewer than its size when the file is cut short. Nothing when there is no such stream. */
  stream(path: string): Uint8Array | undefined {
    const entry = this.entries.get(path);
    if (entry?.kind !== 'stream') return undefined;
    if (entry.size >= this.#miniStreamBelow) return this.#chain(entry.start, entry.size);
    return joinSectors(
      this.#miniStream,
      0,
      this.#miniSectorBytes,
      this.#miniSectors,
      entry.start,
      entry.size,
    );
  }

  #chain(start: number, size = Number.POSITIVE_INFINITY): Uint8Array {
    // The header fills the place of one sector, however large sectors are.
    return joinSectors(this.#bytes, this.#sectorBytes, this.#sectorBytes, this.#sectors, start, size);
  }

  /** The table that tells for each sector which one follows it; where it lies is listed in the header and beyond. */
  #readSectorTable(): Uint32Array {
    const view = this.#view;
    const places: number[] = [];
    for (let at = 76; at < 512; at += 4) places.push(view.getUint32(at, true));
    const perSector = this.#sectorBytes / 4;
    const most = Math.ceil(this.#bytes.length / this.#sectorBytes);
    let next = view.getUint32(68, true);
    for (let read = 0; next < most && read < most; read++) {
      const at = (next + 1) * this.#sectorBytes;
      if (at + this.#sectorBytes > this.#bytes.length) break;
      for (let index = 0; index < perSector - 1; index++) places.push(view.getUint32(at + index * 4, true));
      next = view.getUint32(at + this.#sectorBytes - 4, true);
    }
    const used = places.filter(place => place < most).slice(0, view.getUint32(44, true));
    const table = new Uint32Array(used.length * perSector).fill(endOfChain);
    used.forEach((place, index) => {
      const from = (place + 1) * this.#sectorBytes;
      table.set(words(this.#bytes.subarray(from, from + this.#sectorBytes)), index * perSector);
    });
    return table;
  }

  #readDirectory(directory: Uint8Array, firstChild: number): Map<string, CompoundEntry> {
    const entries = new Map<string, CompoundEntry>();
    const met = new Set<number>();
    const open = [{ index: firstChild, folder: '' }];
    for (let next = open.pop(); next !== undefined; next = open.pop()) {
      const { index, folder } = next;
      if (index === noEntry || (index + 1) * entryBytes > directory.length || met.has(index)) continue;
      met.add(index);
      const entry = entryAt(directory, index);
      const path = folder + entry.name;
      const kind = entry.type === 1 ? 'storage' : 'stream';
      entries.set(path, { path, kind, size: entry.size, start: entry.start, program: entry.program });
      open.push({ index: entry.left, folder }, { index: entry.right, folder });
      if (kind === 'storage') open.push({ index: entry.child, folder: `${path}/` });
    }
    return entries;
  }
}

function damaged(): Error {
  return new Error('The compound file is damaged');
}

function words(bytes: Uint8Array): Uint32Array {
  // Not `slice`: where the bytes are a view of Node.js's own kind, it doesn't copy them.
  const whole = new Uint8Array(bytes.subarray(0, bytes.length - (bytes.length % 4)));
  return new Uint32Array(whole.buffer);
}

function entryAt(directory: Uint8Array, index: number) {
  const at = index * entryBytes;
  if (at + entryBytes > directory.length) throw damaged();
  const view = new DataView(directory.buffer, directory.byteOffset + at, entryBytes);
  const nameBytes = Math.max(Math.min(view.getUint16(64, true), 64) - 2, 0);
  return {
    name: new TextDecoder('utf-16le').decode(directory.subarray(at, at + nameBytes)),
    type: view.getUint8(66),
    left: view.getUint32(68, true),
    right: view.getUint32(72, true),
    child: view.getUint32(76, true),
    program: directory.subarray(at + 80, at + 96),
    start: view.getUint32(116, true),
    size: view.getUint32(120, true),
  };
}

/** The bytes of the sectors that follow one another from `start`; a chain that runs in a ring ends where it began. */
function joinSectors(
  bytes: Uint8Array,
  offset: number,
  sectorBytes: number,
  next: Uint32Array,
  start: number,
  size: number,
): Uint8Array {
  const runs: Uint8Array[] = [];
  let length = 0;
  let sector = start;
  for (let met = 0; sector < next.length && met <= next.length && length < size; met++) {
    const from = offset + sector * sectorBytes;
    // Sectors that lie one after another are taken as one run.
    let last = sector;
    while (next[last] === last + 1 && length + (last - sector + 1) * sectorBytes < size) last++;
    const run = bytes.subarray(
      from,
      Math.min(from + (last - sector + 1) * sectorBytes, from + size - length),
    );
    runs.push(run);
    length += run.length;
    sector = next[last]!;
    if (run.length === 0) break;
  }
  return runs.length === 1 ? runs[0]! : joinArrays(runs);
}
