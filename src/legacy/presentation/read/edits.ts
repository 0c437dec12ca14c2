// Old presentations are saved by adding to their end: each save tells where the parts lie that it wrote anew.
import { tried, u32 } from '#legacy/shared/bytes.ts';
import { type PptRecord, RT, recordAt } from './records.ts';

const encryptedMark = 0xf3d1c4df;
const lastEditAt = 16;
const markAt = 12;
const editHead = Buffer.from([0, 0, RT.userEdit & 255, RT.userEdit >> 8]);
const editLengths = [28, 32];

/** A presentation that can't be read at all; the message is for the person. */
export class PptReadError extends Error {
  override name = 'PptReadError';
  readonly reason: 'encrypted' | 'damaged';

  constructor(reason: PptReadError['reason'], message: string) {
    super(message);
    this.reason = reason;
  }
}

/** Whether the file has a password, which its newest save tells. */
export const isEncrypted = (user: Uint8Array | undefined): boolean =>
  user !== undefined && tried(() => u32(user, markAt)) === encryptedMark;

/** The parts of a presentation by the numbers under which others refer to them. */
export class PartsByNumber {
  readonly #stream: Uint8Array;
  readonly #places = new Map<number, number>();
  /** The number of the document's own part. */
  readonly document: number;

  /** Fails with `PptReadError` when no save can be found. */
  constructor(stream: Uint8Array, user: Uint8Array | undefined) {
    this.#stream = stream;
    const edits = editsOf(stream, user);
    const last = edits.at(-1);
    if (!last) throw new PptReadError('damaged', 'No save of the presentation is left');
    this.document = u32(last.data, 16);
    for (const edit of edits) tried(() => this.#read(u32(edit.data, 12)));
  }

  /** The newest version of a part. */
  get(number: number): PptRecord | undefined {
    const place = this.#places.get(number);
    return place === undefined ? undefined : recordAt(this.#stream, place);
  }

  #read(at: number): void {
    const directory = recordAt(this.#stream, at);
    if (directory?.type !== RT.persistDirectory) return;
    const { data } = directory;
    for (let next = 0; next + 4 <= data.length; ) {
      const head = u32(data, next);
      const [first, count] = [head & 0xfffff, head >>> 20];
      next += 4;
      for (let index = 0; index < count && next + 4 <= data.length; index++, next += 4) {
        this.#places.set(first + index, u32(data, next));
      }
    }
  }
}

/** All saves from the first one to the last. Each names the one before it; where that leads nowhere, their order tells. */
function editsOf(stream: Uint8Array, user: Uint8Array | undefined): readonly PptRecord[] {
  const edits: PptRecord[] = [];
  const met = new Set<number>();
  let at = (user && tried(() => u32(user, lastEditAt))) ?? 0;
  while (at > 0 && !met.has(at)) {
    met.add(at);
    const edit = recordAt(stream, at);
    if (edit?.type !== RT.userEdit || edit.data.length < 20) break;
    edits.unshift(edit);
    at = u32(edit.data, 8);
    if (at === 0) return edits;
  }
  return allEdits(stream);
}

/** Found by their first bytes, since a damaged record before them would hide them. */
function allEdits(stream: Uint8Array): readonly PptRecord[] {
  const bytes = Buffer.from(stream.buffer, stream.byteOffset, stream.length);
  const edits: PptRecord[] = [];
  for (let at = bytes.indexOf(editHead); at >= 0; at = bytes.indexOf(editHead, at + editHead.length)) {
    const edit = recordAt(stream, at);
    if (edit && editLengths.includes(edit.data.length)) edits.push(edit);
  }
  return edits;
}
