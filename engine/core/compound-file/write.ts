// Writes compound files, in the form that every Office since 97 reads.

const sectorBytes = 512;
/**
 * At 4095 bytes a stream still goes into the mini stream; at 4096 it gets full sectors of its own.
 */
const miniSectorBytes = 64;
const miniStreamBelow = 4096;
const perSector = sectorBytes / 4;
/**
 * These places fill the header exactly to its end: 76 + 109 * 4 is 512.
 */
const headerPlaces = 109;
const endOfChain = 0xfffffffe;
const tableSector = 0xfffffffd;
const placesSector = 0xfffffffc;
const free = 0xffffffff;

/**
 * A storage has undefined data; a stream has an array, even if that is empty. `writeDirectory`
 * tells the two apart by this.
 */
interface Node {
  readonly name: string;
  readonly path: string;
  readonly data: Uint8Array | undefined;
  readonly children: Node[];
}

/**
 * The bytes of a compound file that holds these streams; "/" in a path stands between storages. `programs` tells by their
 * paths which program made them, in 16 bytes; the file itself has an empty path.
 */
export function writeCompoundFile(
  streams: Readonly<Record<string, Uint8Array>>,
  programs: Readonly<Record<string, Uint8Array>> = {},
): Uint8Array {
  const root: Node = { name: 'Root Entry', path: '', data: undefined, children: [] };
  for (const [path, data] of Object.entries(streams)) addStream(root, path.split('/'), data);
  const sectors = new Sectors();
  const miniSectors = new Sectors(miniSectorBytes);
  const directory = writeDirectory(root, programs, data =>
    data.length < miniStreamBelow ? miniSectors.add(data) : sectors.add(data),
  );
  // The streams were placed while the directory was written, so the mini sectors are complete by
  // now.
  const miniStream = miniSectors.bytes();
  // The root is entry 0 of the directory, so 116 and 120 are its own start and length, which here
  // tell of the mini stream.
  directory.setUint32(116, sectors.add(miniStream), true);
  directory.setUint32(120, miniStream.length, true);
  const miniTable = new Uint8Array(Uint32Array.from(miniSectors.next).buffer);
  // With 0xff as filling, the unused rest of the last sector reads as `free` entries.
  const miniTableStart = sectors.add(miniTable, 0xff);
  const directoryStart = sectors.add(new Uint8Array(directory.buffer));
  // This comes last, because the tables are sized for the sectors added so far and for their own.
  const { tableStart, tables, placesStart, places } = sectors.addTables();

  // The header takes the first 512 bytes, so sector n begins at (n + 1) * 512.
  const file = new Uint8Array(sectorBytes + sectors.length);
  const header = new DataView(file.buffer);
  file.set([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  header.setUint16(24, 0x3e, true);
  header.setUint16(26, 3, true);
  header.setUint16(28, 0xfffe, true);
  // Sector sizes are given as powers of two, 1 << 9 for 512 and 1 << 6 for 64, and must agree with
  // the constants above.
  header.setUint16(30, 9, true);
  header.setUint16(32, 6, true);
  header.setUint32(44, tables, true);
  header.setUint32(48, directoryStart, true);
  header.setUint32(56, miniStreamBelow, true);
  header.setUint32(60, miniTableStart, true);
  header.setUint32(64, Math.ceil(miniTable.length / sectorBytes), true);
  header.setUint32(68, placesStart, true);
  header.setUint32(72, places, true);
  for (let index = 0; index < headerPlaces; index++) {
    header.setUint32(76 + index * 4, index < tables ? tableStart + index : free, true);
  }
  file.set(sectors.bytes(), sectorBytes);
  return file;
}

/**
 * Takes one name off the path for each call and makes storages on the way: "a/b/c" gives storage
 * "a", in it storage "a/b", and in that the stream "a/b/c". A storage that an earlier stream made
 * is used again.
 */
function addStream(parent: Node, [name, ...rest]: string[], data: Uint8Array): void {
  const path = parent.path ? `${parent.path}/${name}` : name!;
  if (rest.length === 0) {
    parent.children.push({ name: name!, path, data, children: [] });
    return;
  }
  let storage = parent.children.find(child => child.name === name);
  if (storage === undefined)
    parent.children.push((storage = { name: name!, path, data: undefined, children: [] }));
  addStream(storage, rest, data);
}

/** Collects the data of streams in sectors, each with the number of the one that follows it. */
class Sectors {
  readonly #bytes: number;
  /**
   * Runs stand in the order of their sector numbers. They refer to the data itself, which is
   * copied when `bytes` is called.
   */
  readonly #runs: { readonly data: Uint8Array; readonly fill: number }[] = [];
  /**
   * The index is a sector's number and the value is what follows it, so this list is also the
   * content of the table.
   */
  readonly next: number[] = [];

  constructor(bytes = sectorBytes) {
    this.#bytes = bytes;
  }

  get length(): number {
    return this.next.length * this.#bytes;
  }

  /** Adds data, filled up to whole sectors, and gives its first sector. */
  add(data: Uint8Array, fill = 0): number {
    // Empty data takes no sector, so its chain ends before it begins.
    if (data.length === 0) return endOfChain;
    const start = this.next.length;
    const count = Math.ceil(data.length / this.#bytes);
    // With sectors of 512 bytes, 1000 bytes that start at sector 3 take two: entry 3 holds 4, and
    // entry 4 ends the chain.
    for (let index = 1; index <= count; index++) this.next.push(index < count ? start + index : endOfChain);
    this.#runs.push({ data, fill });
    return start;
  }

  /** Adds the table of the sectors themselves, and the places of those of its sectors that the header can't list. */
  addTables() {
    const data = this.next.length;
    let tables = 0;
    let places = 0;
    // The table needs entries for its own sectors too, so its size is worked out until it stays
    // the same. For 128 data sectors the rounds give 1, then 2, then 2 again.
    for (let settled = false; !settled; ) {
      const needed = Math.ceil((data + tables + places) / perSector);
      // The last entry of a list sector names the next list sector, which leaves 127 for places.
      const needPlaces = Math.ceil(Math.max(needed - headerPlaces, 0) / (perSector - 1));
      settled = needed === tables && needPlaces === places;
      [tables, places] = [needed, needPlaces];
    }
    const tableStart = data;
    const placesStart = data + tables;
    for (let index = 0; index < tables; index++) this.next.push(tableSector);
    for (let index = 0; index < places; index++) this.next.push(placesSector);
    const table = new Uint32Array(tables * perSector).fill(free);
    table.set(this.next);
    const list = new Uint32Array(places * perSector).fill(free);
    for (let index = headerPlaces; index < tables; index++) {
      const at = index - headerPlaces;
      // Skips the entry kept for the link: the place with `at` 126 goes to entry 126, the one with
      // 127 to entry 128.
      list[at + Math.floor(at / (perSector - 1))] = tableStart + index;
    }
    for (let index = 1; index <= places; index++) {
      list[index * perSector - 1] = index < places ? placesStart + index : endOfChain;
    }
    // These runs bypass `add`, which would chain their sectors; their marks are already in `next`.
    this.#runs.push(
      { data: new Uint8Array(table.buffer), fill: 0 },
      { data: new Uint8Array(list.buffer), fill: 0 },
    );
    return { tableStart, tables, placesStart: places > 0 ? placesStart : endOfChain, places };
  }

  bytes(): Uint8Array {
    const joined = new Uint8Array(this.length);
    let at = 0;
    for (const { data, fill } of this.#runs) {
      joined.set(data, at);
      const end = at + Math.ceil(data.length / this.#bytes) * this.#bytes;
      // Filling goes up to the sector's end, so that the next run begins where its number says.
      joined.fill(fill, at + data.length, end);
      at = end;
    }
    return joined;
  }
}

/** The directory: each storage's entries form a search tree, ordered by the length of their names and then by them. */
function writeDirectory(
  root: Node,
  programs: Readonly<Record<string, Uint8Array>>,
  place: (data: Uint8Array) => number,
): DataView {
  // A node's position here is its entry number in the directory. The root is listed first and
  // becomes entry 0.
  const all: Node[] = [];
  const list = (node: Node) => {
    all.push(node);
    node.children.forEach(list);
  };
  list(root);
  const perDirectorySector = sectorBytes / 128;
  const count = Math.ceil(all.length / perDirectorySector) * perDirectorySector;
  const view = new DataView(new ArrayBuffer(count * 128));
  // Entries that merely fill the last sector must link to nothing; a zero would point to the root.
  for (let index = all.length; index < count; index++) writeLinks(view, index, free, free, free);
  all.forEach((node, index) => {
    const at = index * 128;
    for (let unit = 0; unit < node.name.length; unit++)
      view.setUint16(at + unit * 2, node.name.charCodeAt(unit), true);
    // The length is in bytes and counts the closing zero: "Root Entry" gives 22. The field's 64
    // bytes hold 31 units and that zero.
    view.setUint16(at + 64, node.name.length * 2 + 2, true);
    view.setUint8(at + 66, node === root ? 5 : node.data === undefined ? 1 : 2);
    view.setUint8(at + 67, 1);
    writeLinks(view, index, free, free, free);
    // An own key is asked for, so that a storage called "constructor" doesn't find what objects
    // inherit.
    if (node.data === undefined && Object.hasOwn(programs, node.path))
      new Uint8Array(view.buffer).set(programs[node.path]!, at + 80);
    if (node.data !== undefined) {
      view.setUint32(at + 116, place(node.data), true);
      view.setUint32(at + 120, node.data.length, true);
    }
  });
  // A second pass, because it replaces the links and colours that the first one wrote for each
  // entry.
  all.forEach((node, index) => {
    const sorted = node.children.toSorted(byName).map(child => all.indexOf(child));
    // Four children give 2 full levels: three entries are black, and the fourth, on the third
    // level, is red.
    const fullLevels = Math.floor(Math.log2(sorted.length + 1));
    view.setUint32(index * 128 + 76, linkTree(view, sorted, fullLevels), true);
  });
  return view;
}

function writeLinks(view: DataView, index: number, left: number, right: number, child: number): void {
  view.setUint32(index * 128 + 68, left, true);
  view.setUint32(index * 128 + 72, right, true);
  view.setUint32(index * 128 + 76, child, true);
}

/** Links sorted entries into a balanced tree and gives its root; what lies below the full levels is marked red. */
function linkTree(view: DataView, sorted: readonly number[], fullLevels: number): number {
  if (sorted.length === 0) return free;
  // The halves differ by at most one entry, so missing links occur just below the full levels, and
  // each way down passes equally many black entries.
  const middle = sorted.length >> 1;
  const index = sorted[middle]!;
  view.setUint8(index * 128 + 67, fullLevels > 0 ? 1 : 0);
  view.setUint32(index * 128 + 68, linkTree(view, sorted.slice(0, middle), fullLevels - 1), true);
  view.setUint32(index * 128 + 72, linkTree(view, sorted.slice(middle + 1), fullLevels - 1), true);
  return index;
}

/**
 * Case is ignored and the shorter name goes first, so "Zed" comes before "Alpha". Readers search
 * the tree in this order.
 */
function byName(a: Node, b: Node): number {
  const [left, right] = [a.name.toUpperCase(), b.name.toUpperCase()];
  return left.length - right.length || (left < right ? -1 : 1);
}
