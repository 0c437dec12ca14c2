// The records that an old workbook is made of, one after another: a type, a length and a body.
import { joinArrays } from '#core/bytes/join-arrays.ts';

export interface BiffRecord {
  readonly type: number;
  /** As long as its length says, but never past the end of the stream. */
  readonly data: Uint8Array;
  /** What didn't fit into the record, in order. */
  readonly continues: readonly Uint8Array[];
  /** Where its header lies in the stream. */
  readonly at: number;
}

const CONTINUE = 0x3c;
const BOF = 0x809;
const EOF = 0x0a;
const DRAWING = 0xec;
/** Other ways to see a sheet, each with a page setup, panes and a filter of its own, lie between such records. */
const CUSTOM_VIEW = 0x1aa;
const CUSTOM_VIEW_END = 0x1ab;

/** A sheet as a custom view shows it. */
export interface StoredView {
  /** The body of the record that it begins with. */
  readonly begin: Uint8Array;
  readonly records: readonly BiffRecord[];
}

const longest = 8224;
const highestType = 0x10ff;

/** Whether a record may begin there. Behind the last one, streams are filled with zeros. */
function mayBegin(stream: Uint8Array, at: number): boolean {
  if (at + 4 > stream.length) return true;
  const [type, length] = [stream[at]! | (stream[at + 1]! << 8), stream[at + 2]! | (stream[at + 3]! << 8)];
  return type <= highestType && length <= longest;
}

/** Where the walk goes on behind a record; a damaged length is passed over by looking for what follows. */
function nextAt(stream: Uint8Array, at: number): number {
  const next = at + 4 + (stream[at + 2]! | (stream[at + 3]! << 8));
  if (mayBegin(stream, next)) return next;
  for (let from = at + 4; from < stream.length; from++) {
    let to = from;
    let chain = 0;
    while (chain < surelyRecords && to + 4 <= stream.length && stream[to] !== 0 && mayBegin(stream, to)) {
      to += 4 + (stream[to + 2]! | (stream[to + 3]! << 8));
      chain++;
    }
    if (chain === surelyRecords) return from;
  }
  return stream.length;
}

/** So many that seem to follow one another aren't there by chance. */
const surelyRecords = 6;

/** The records from an offset to the end of the stream. Never fails. */
export function* biffRecords(stream: Uint8Array, from = 0): Generator<BiffRecord> {
  const word = (at: number) => stream[at]! | (stream[at + 1]! << 8);
  const body = (at: number) => stream.subarray(at + 4, at + 4 + word(at + 2));
  for (let next = from; next + 4 <= stream.length; ) {
    const at = next;
    const continues: Uint8Array[] = [];
    next = nextAt(stream, at);
    while (next + 4 <= stream.length && word(next) === CONTINUE) {
      continues.push(body(next));
      next = nextAt(stream, next);
    }
    yield { type: word(at), data: body(at), continues, at };
  }
}

/**
 * The records of one part of the workbook, from its begin record to its end; parts inside it are left out, and its custom
 * views go to `views`. Nothing when no part begins there.
 */
export function partRecords(
  stream: Uint8Array,
  from: number,
  views: StoredView[] = [],
): readonly BiffRecord[] | undefined {
  const records: BiffRecord[] = [];
  let level = 0;
  let inView: BiffRecord[] | undefined;
  for (const record of biffRecords(stream, from)) {
    if (record.type === CUSTOM_VIEW) views.push({ begin: record.data, records: (inView = []) });
    else if (record.type === CUSTOM_VIEW_END) inView = undefined;
    else if (record.type === BOF) level++;
    else if (level === 0) return undefined;
    else if (record.type === EOF) {
      if (--level === 0) break;
      // Behind a chart, the drawing that it lies in goes on.
      const [data, ...continues] = record.continues;
      if (level === 1 && data && !inView) records.push({ type: DRAWING, data, continues, at: record.at });
    } else if (level === 1) (inView ?? records).push(record);
  }
  return records;
}

/** The body with all that continues it. */
export const joinedData = ({ data, continues }: BiffRecord): Uint8Array =>
  continues.length === 0 ? data : joinArrays([data, ...continues]);

/** `count` letters of a text, of 16 bits each when `wide`, else of 8; never past the end of the data. */
export function biffChars(data: Uint8Array, at: number, count: number, wide: boolean): string {
  const size = wide ? 2 : 1;
  const end = Math.min(at + Math.max(count, 0) * size, data.length);
  const pieces: string[] = [];
  for (let from = at; from + size <= end; from += 8192 * size) {
    const codes: number[] = [];
    for (let index = from; index + size <= Math.min(end, from + 8192 * size); index += size)
      codes.push(wide ? data[index]! | (data[index + 1]! << 8) : data[index]!);
    pieces.push(String.fromCharCode(...codes));
  }
  return pieces.join('');
}
