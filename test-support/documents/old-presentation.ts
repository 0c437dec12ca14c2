// Makes small presentations of the 97-2003 format, record by record.
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { long, word } from './old-word-file.ts';
import { joined, type Piece } from './old-workbook.ts';

/**
 * The first word holds the version in its low four bits and the instance above them:
 * `holder(0xff0, 1)` gives 1 << 4 | 15 = 31. The length counts the content without this header, so
 * nested records are built from the inside out.
 */
const record = (version: number, type: number, instance: number, content: readonly Piece[]): Uint8Array => {
  const data = joined(...content);
  return joined(word((instance << 4) | version), word(type), long(data.length), data);
};

/** A record with bytes of its own. */
export const atom = (type: number, instance: number, ...content: readonly Piece[]): Uint8Array =>
  record(0, type, instance, content);

/** A record that holds others. */
export const holder = (type: number, instance: number, ...records: readonly Uint8Array[]): Uint8Array =>
  record(15, type, instance, records);

export interface OldShape {
  readonly type: number;
  /** Top, left, right and bottom in 576ths of an inch; of members of a group left, top, right, bottom. */
  readonly place: readonly [number, number, number, number];
  readonly properties?: Readonly<Record<number, number>>;
  readonly text?: readonly Uint8Array[];
  readonly data?: readonly Uint8Array[];
  /**
   * Even an empty list makes the shape a group.
   */
  readonly members?: readonly OldShape[];
}

function shapeRecord(
  { type, place, properties = {}, text, data, members }: OldShape,
  isMember: boolean,
): Uint8Array {
  // Keys of an object are strings, hence `Number`; whole numbers among them come in ascending
  // order, however the caller wrote them.
  const entries = Object.entries(properties).map(([number, value]) =>
    joined(word(Number(number)), long(value)),
  );
  const own = holder(
    0xf004,
    0,
    ...(members ? [atom(0xf009, 0, ...place.map(long))] : []),
    atom(0xf00a, type, long(1), long(members ? 1 : 0)),
    atom(0xf00b, entries.length, ...entries),
    isMember ? atom(0xf00f, 0, ...place.map(long)) : atom(0xf010, 0, ...place.map(word)),
    ...(data ? [holder(0xf011, 0, ...data)] : []),
    ...(text ? [atom(0xf00d, 0, ...text)] : []),
  );
  // A group's own record has to stand first in its holder, before its members. Groups within
  // groups pass through here again as members.
  return members ? holder(0xf003, 0, own, ...members.map(member => shapeRecord(member, true))) : own;
}

export interface OldSlide {
  readonly shapes: readonly OldShape[];
  /** Texts that the list of slides keeps for it. */
  readonly texts?: readonly Uint8Array[];
  /** What the document lists for it: links, sounds and objects of other programs. */
  readonly listed?: readonly Uint8Array[];
}

/**
 * Ties the slides to their master: the document lists the master under this id, and each slide's
 * page names it.
 */
const masterId = 0x8000_0000;

const page = (type: number, shapes: readonly OldShape[], master: number): Uint8Array =>
  holder(
    type,
    0,
    atom(0x3ef, 0, long(1), long(0), long(0), long(master), long(0), word(7), word(0)),
    holder(
      0x40c,
      0,
      holder(
        0xf002,
        0,
        holder(0xf003, 0, holder(0xf004, 0), ...shapes.map(shape => shapeRecord(shape, false))),
      ),
    ),
  );

/** The presentation after several savings: each has all slides of its own. */
export function oldPresentationFile(...savings: readonly (readonly OldSlide[])[]): Uint8Array {
  let stream: Uint8Array = new Uint8Array();
  let lastEdit = 0;
  // Gives back where the bytes begin, which is what the directory and the edit records refer to.
  const add = (bytes: Uint8Array): number => {
    const at = stream.length;
    stream = joined(stream, bytes);
    return at;
  };
  // Each saving is appended behind the earlier ones, whose bytes and offsets stay as they were.
  for (const slides of savings) {
    const entry = (number: number, id: number) =>
      atom(0x3f3, 0, long(number), long(0), long(0), long(id), long(0));
    // Numbers 1 and 2 belong to the document and the master, so the first slide gets number 3 and
    // id 256. Its texts must follow its entry directly.
    const list = slides.flatMap(({ texts = [] }, index) => [entry(index + 3, 256 + index), ...texts]);
    const size = [long(5760), long(4320), long(4320), long(5760)];
    const documentAt = add(
      holder(
        0x3e8,
        0,
        atom(0x3e9, 0, ...size, long(0), long(0), long(0), long(0), word(1), word(0), long(0)),
        holder(0xff0, 1, entry(2, masterId)),
        holder(0xff0, 0, ...list),
        holder(0x409, 0, ...slides.flatMap(({ listed = [] }) => listed)),
      ),
    );
    // The order has to match the numbers given above: document, master, then slides.
    const places = [documentAt, add(page(0x3f8, [], 0))];
    for (const { shapes } of slides) places.push(add(page(0x3ee, shapes, masterId)));
    // The count stands above bit 20 and the first number below it: two slides make four places, so
    // 0x400001.
    const directory = add(atom(0x1772, 0, long((places.length << 20) | 1), ...places.map(long)));
    // The old `lastEdit` is written into the record before the new offset replaces it, which
    // chains each saving to the one before; the first holds 0.
    lastEdit = add(
      atom(
        0xff5,
        0,
        long(256),
        long(0),
        long(lastEdit),
        long(directory),
        long(1),
        long(places.length),
        long(0),
      ),
    );
  }
  // Built after the loop, so that it points to the newest edit.
  const user = atom(0xff6, 0, long(20), long(0xe391c05f), long(lastEdit), long(0));
  return writeCompoundFile({ 'PowerPoint Document': stream, 'Current User': user });
}
