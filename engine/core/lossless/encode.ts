// Writes a lossless tree as the bytes of its part, taking over the bytes of all that an edit left alone.
import { forEachRange, type PartBytes, type Piece, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { utf8Length } from '#core/bytes/utf8.ts';
import { changedSince } from '#core/lists/changed-items.ts';
import type { Entry } from './entry.ts';

/** The entry that a part's bytes were written from. */
const sources = new WeakMap<PartBytes, Entry>();
const encoder = new TextEncoder();

/** More pieces than this are joined: reading them would cost more than copying them once. */
const mostPieces = 256;

/**
 * Tells that a part's bytes are what `tree` writes, as for a part just opened; the first edit then writes only what
 * it changed. Bytes of another length (a byte order mark) are not noted.
 */
export function rememberEncoding(tree: Entry, bytes: PartBytes): void {
  if (tree.byteLength === bytes.length) sources.set(bytes, tree);
}

/**
 * The tree's text in UTF-8. `previous` is what an earlier call gave for an earlier tree: the ranges of everything that
 * both trees share are taken from it, and only the rest is encoded. The same tree gives `previous` itself.
 */
export function encodedTree(tree: Entry, previous?: PartBytes): PartBytes {
  const earlier = previous && sources.get(previous);
  if (previous !== undefined && earlier === tree) return previous;
  const bytes = (previous && earlier && incremental(tree, previous, earlier)) ?? encoder.encode(tree.xml);
  sources.set(bytes, tree);
  return bytes;
}

function incremental(tree: Entry, previous: PartBytes, earlier: Entry): PartBytes | undefined {
  if (tree.byteLength < 0 || earlier.byteLength < 0) return undefined;
  const writer = new PieceWriter(previous);
  writeChanged(writer, tree, earlier, 0);
  return writer.bytes();
}

/** Writes an entry that took the place of `old`, whose bytes begin at `at` in the previous ones. */
function writeChanged(writer: PieceWriter, entry: Entry, old: Entry, at: number): void {
  if (entry === old) {
    writer.copy(at, at + old.byteLength);
    return;
  }
  const contentStart = at + byteLengthOf(old.open);
  if (entry.open === old.open) writer.copy(at, contentStart);
  else writer.text(entry.open);

  const [now, before] = [entry.children, old.children];
  const { from, oldTo, to } = changedSince(before, now);
  const changedStart = contentStart + old.offsetOf(from);
  writer.copy(contentStart, changedStart);
  const added = now.slice(from, to);
  const removed = before.slice(from, oldTo);
  writeMiddle(writer, added, removed, changedStart);
  const tail = removed.reduce((sum, each) => sum + byteLengthOf(each), changedStart);
  const contentEnd = at + old.byteLength - byteLengthOf(old.close);
  writer.copy(tail, contentEnd);

  if (entry.close === old.close) writer.copy(contentEnd, contentEnd + byteLengthOf(old.close));
  else writer.text(entry.close);
}

/** Writes children that stand where `removed` stood; those that only moved are copied from where they were. */
function writeMiddle(
  writer: PieceWriter,
  added: readonly Part[],
  removed: readonly Part[],
  start: number,
): void {
  const places = new Map<Part, number>();
  const starts: number[] = [];
  let at = start;
  for (const each of removed) {
    starts.push(at);
    if (typeof each !== 'string') places.set(each, at);
    at += byteLengthOf(each);
  }
  added.forEach((each, index) => {
    if (typeof each === 'string') {
      writer.text(each);
      return;
    }
    const place = places.get(each);
    const old = removed[index];
    if (place !== undefined) writer.copy(place, place + each.byteLength);
    else if (added.length === removed.length && typeof old === 'object')
      writeChanged(writer, each, old, starts[index]!);
    else writer.text(each.xml);
  });
}

type Part = Entry | string;

function byteLengthOf(part: Part): number {
  return typeof part === 'string' ? utf8Length(part) : part.byteLength;
}

/** Collects ranges of earlier bytes and new texts; neighboring ranges become one. */
class PieceWriter {
  readonly #previous: PartBytes;
  readonly #pieces: Piece[] = [];
  #text = '';

  constructor(previous: PartBytes) {
    this.#previous = previous;
  }

  text(text: string): void {
    this.#text += text;
  }

  copy(start: number, end: number): void {
    if (end <= start) return;
    this.#endText();
    forEachRange(this.#previous, start, end, (source, from, to) => {
      const last = this.#pieces.at(-1);
      if (last?.source === source && last.end === from)
        this.#pieces[this.#pieces.length - 1] = { ...last, end: to };
      else this.#pieces.push({ source, start: from, end: to });
    });
  }

  bytes(): PartBytes {
    this.#endText();
    const spliced = new SplicedBytes(this.#pieces);
    return this.#pieces.length > mostPieces ? spliced.joined() : spliced;
  }

  #endText(): void {
    if (this.#text === '') return;
    const source = encoder.encode(this.#text);
    this.#text = '';
    this.#pieces.push({ source, start: 0, end: source.length });
  }
}
