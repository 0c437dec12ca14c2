// The objects of a small PDF file, as they are needed to draw its page.
import { Unzlib } from 'fflate';
import { joinArrays } from '#core/bytes/join-arrays.ts';

/** What lies outside of what is drawn here; the picture is then shown another way. */
export class Unsupported extends Error {}

export class PdfName {
  readonly name: string;
  constructor(name: string) {
    this.name = name;
  }
}

/** One character for each byte. */
export class PdfString {
  readonly bytes: string;
  constructor(bytes: string) {
    this.bytes = bytes;
  }
}

export class PdfRef {
  readonly number: number;
  constructor(number: number) {
    this.number = number;
  }
}

/** An operator of a page's content. */
export class PdfOperator extends PdfName {}

export type PdfDict = ReadonlyMap<string, PdfValue>;

/**
 * The data is a view into the file's bytes as they are stored, still with its filters on;
 * PdfObjects.decode undoes them. The key `data` also tells a stream from the other values in
 * isStream, so no other kind of value may have it.
 */
export interface PdfStream {
  readonly dict: PdfDict;
  readonly data: Uint8Array;
}

export type PdfValue =
  number | boolean | null | PdfName | PdfString | PdfRef | PdfStream | PdfDict | readonly PdfValue[];

/** One character for each byte. A decoder has others from 128 to 159, whatever it is called. */
export function latin1(bytes: Uint8Array): string {
  // Every byte becomes an argument of one call, and engines limit how many a call may have. A
  // whole file at once could throw a RangeError.
  const piece = 8192;
  let text = '';
  for (let at = 0; at < bytes.length; at += piece)
    text += String.fromCharCode(...bytes.subarray(at, at + piece));
  return text;
}

const blank = /[\0\t\n\f\r ]/;
/**
 * What ends a word: the blanks and the signs that begin or end another value.
 */
const delimiter = /[\0\t\n\f\r ()<>[\]{}/%]/;
const escapes: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f' };
/**
 * Bounds the nesting of lists and dictionaries in the scanner, and also the steps along references
 * and parents in PdfObjects, so that a circle of them comes to an end.
 */
const deepest = 100;

/** Reads values one after the other, of a file or of a page's content. */
export class PdfScanner {
  readonly text: string;
  /**
   * The place of the next character to read. PdfObjects takes it after next() to learn where the
   * value ended.
   */
  at: number;

  constructor(text: string, at = 0) {
    this.text = text;
    this.at = at;
  }

  /** Nothing at the end. */
  next(depth = 0): PdfValue | undefined {
    // Lists and dictionaries call back into next one level deeper. A long row of opening brackets
    // ends here and not in an overflow of the call stack.
    if (depth > deepest) throw new Unsupported('nesting');
    const { text } = this;
    this.#skipBlanks();
    const sign = text[this.at];
    if (sign === undefined) return undefined;
    // Two hex digits after a # stand for one character, so /A#20B is the name "A B".
    if (sign === '/')
      return new PdfName(this.#word(this.at + 1).replace(/#([\da-f]{2})/gi, (_, hex) => byteOf(hex)));
    if (sign === '(') return this.#string();
    if (sign === '[') return this.#list(']', depth);
    if (sign === '<') {
      if (text[this.at + 1] !== '<') return this.#hexString();
      // Steps onto the second <, because #list passes over one opening sign itself. In the same
      // way #list takes the first > at the end, and the step after it takes the second.
      this.at++;
      const entries = this.#list('>', depth);
      this.at++;
      const dict = new Map<string, PdfValue>();
      // Keys and values alternate. A last key without a value is dropped, a pair whose key isn't a
      // name is passed over whole, and of equal keys the last one counts.
      for (let index = 0; index + 1 < entries.length; index += 2) {
        const key = entries[index];
        if (key instanceof PdfName) dict.set(key.name, entries[index + 1]!);
      }
      return dict;
    }
    if (/[\])>{}]/.test(sign)) {
      this.at++;
      return this.next(depth);
    }
    return this.#plain();
  }

  #skipBlanks(): void {
    for (;;) {
      while (this.at < this.text.length && blank.test(this.text[this.at]!)) this.at++;
      if (this.text[this.at] !== '%') return;
      while (this.at < this.text.length && !/[\r\n]/.test(this.text[this.at]!)) this.at++;
    }
  }

  #word(from: number): string {
    let end = from;
    while (end < this.text.length && !delimiter.test(this.text[end]!)) end++;
    this.at = end;
    return this.text.slice(from, end);
  }

  /**
   * A number, a reference, a keyword or an operator. A reference needs a look ahead: for "12 0 R"
   * the word is 12, and the " 0 R" after it makes it PdfRef 12. In "1 0 0 RG" a letter follows the
   * R, so the numbers stay numbers.
   */
  #plain(): PdfValue {
    const start = this.at;
    const word = this.#word(start);
    if (/^[+-]?(?:\d+\.?\d*|\.\d+)$/.test(word)) {
      const reference = /^\s+\d+\s+R(?![^\0\t\n\f\r ()<>[\]{}/%])/.exec(
        this.text.slice(this.at, this.at + 24),
      );
      // A word with a sign or a point can't be the number of an object, whatever follows it.
      if (!reference || !/^\d+$/.test(word)) return Number(word);
      this.at += reference[0].length;
      return new PdfRef(Number(word));
    }
    if (word === '') this.at++;
    return word === 'true' ? true : word === 'false' ? false : word === 'null' ? null : new PdfOperator(word);
  }

  /**
   * Begins on the opening sign and ends behind the closing one. When the text ends first, the
   * values read so far are returned.
   */
  #list(end: string, depth: number): readonly PdfValue[] {
    this.at++;
    const values: PdfValue[] = [];
    for (;;) {
      // Blanks and comments must go before the closing sign is looked for. In "[1 ]" next() would
      // else meet the bracket, pass over it as a stray one and read on behind the list.
      this.#skipBlanks();
      if (this.at >= this.text.length) return values;
      if (this.text[this.at] === end) {
        this.at++;
        return values;
      }
      const value = this.next(depth + 1);
      if (value !== undefined) values.push(value);
    }
  }

  #hexString(): PdfString {
    const end = this.text.indexOf('>', this.at);
    // Whatever isn't a hex digit is left out, line breaks too. An odd last digit gets a 0 behind
    // it: <901FA> gives the bytes 90, 1F and A0.
    const digits = this.text.slice(this.at + 1, end < 0 ? undefined : end).replace(/[^\da-f]/gi, '');
    this.at = end < 0 ? this.text.length : end + 1;
    return new PdfString((digits + (digits.length % 2 ? '0' : '')).replace(/../g, byteOf));
  }

  /**
   * Parentheses within the string may stand in pairs without a backslash. They are counted and
   * kept, so (a(b)c) gives a(b)c, and the one that brings the count to 0 ends the string.
   */
  #string(): PdfString {
    const { text } = this;
    let depth = 1;
    let found = '';
    for (this.at++; this.at < text.length; this.at++) {
      const sign = text[this.at]!;
      if (sign === '\\') {
        // Up to three octal digits make one byte: \101 is 65, an A. Larger numbers keep their low
        // eight bits, so \777 becomes 255.
        const octal = /^[0-7]{1,3}/.exec(text.slice(this.at + 1, this.at + 4))?.[0];
        const next = text[++this.at] ?? '';
        if (octal) {
          found += String.fromCharCode(Number.parseInt(octal, 8) & 255);
          // One less than the digits, since the loop's own step passes the last of them.
          this.at += octal.length - 1;
        } else if (!/[\r\n]/.test(next)) found += escapes[next] ?? next;
        continue;
      }
      if (sign === '(') depth++;
      else if (sign === ')' && --depth === 0) {
        this.at++;
        break;
      }
      found += sign;
    }
    return new PdfString(found);
  }
}

const byteOf = (hex: string): string => String.fromCharCode(Number.parseInt(hex, 16));

/**
 * In bytes, 67,108,864. It is the limit for all inflated streams of one PdfObjects together, and
 * also for the length of a single row in #unpredicted.
 */
const mostDecoded = 64 * 1024 * 1024;

/**
 * The constructor collects the objects, those in compressed streams too. The methods for reading
 * then follow references by themselves and don't throw on a value of the wrong kind: they give
 * undefined, an empty list or the usual number.
 */
export class PdfObjects {
  /**
   * Kept by object number alone. When a number comes again, the later object replaces the earlier
   * one.
   */
  readonly #objects = new Map<number, PdfValue>();
  /**
   * Streams that were decoded before come from here and take nothing more from #left.
   */
  readonly #decoded = new WeakMap<PdfStream, Uint8Array>();
  #left = mostDecoded;

  /** Objects are found by going through the file: it is small, and its own table may be compressed. */
  constructor(file: Uint8Array) {
    // One character stands for one byte, so places in the text are also places in the file. The
    // cuts of stream data below depend on it.
    const text = latin1(file);
    // Numbers are taken from their first digit only: a long row of digits would else be gone through from each.
    const start = /(?<!\d)(\d+)\s+\d+\s+obj\b/g;
    for (let found = start.exec(text); found; found = start.exec(text)) {
      const scanner = new PdfScanner(text, start.lastIndex);
      const value = scanner.next();
      const stream = /^\s*stream(?:\r\n|\n|\r)/.exec(text.slice(scanner.at, scanner.at + 40));
      if (value instanceof Map && stream) {
        const from = scanner.at + stream[0].length;
        const stated = value.get('Length');
        // The stated length is believed only when it is a plain number and "endstream" really
        // follows there. Otherwise, as when it is a reference to an object that may come later,
        // the word itself is searched for.
        const length =
          typeof stated === 'number' && /^\s*endstream/.test(text.slice(from + stated, from + stated + 16))
            ? stated
            : undefined;
        const end = length === undefined ? text.indexOf('endstream', from) : from + length;
        const to = end < 0 ? file.length : end;
        this.#objects.set(Number(found[1]), { dict: value, data: file.subarray(from, to) });
        // The search goes on behind the data, so bytes in a stream that happen to read like "5 0
        // obj" don't become an object.
        start.lastIndex = to;
      } else {
        if (value !== undefined) this.#objects.set(Number(found[1]), value);
        start.lastIndex = Math.max(start.lastIndex, scanner.at);
      }
    }
    // A copy of the values, because #unpack adds to the map during the loop. It runs after the
    // whole file was read, so that references in a stream's dictionary can be followed.
    for (const value of [...this.#objects.values()])
      if (isStream(value) && this.name(value.dict.get('Type')) === 'ObjStm') this.#unpack(value);
  }

  /** Objects that lie together in a compressed stream. */
  #unpack(stream: PdfStream): void {
    const text = latin1(this.decode(stream));
    const first = this.number(stream.dict.get('First'));
    // Before First stand pairs of an object's number and its offset, counted from First. With
    // First 12, the pair "11 25" puts object 11 at place 37.
    const places = [...text.slice(0, first).matchAll(/(?<!\d)(\d+)\s+(\d+)/g)];
    for (const [, number, offset] of places) {
      const value = new PdfScanner(text, first + Number(offset)).next();
      if (value !== undefined) this.#objects.set(Number(number), value);
    }
  }

  /** The first page. What it has from those above it, `inherited` finds. */
  page(): PdfDict | undefined {
    // The order is that in which the objects were found, without a walk through the page tree. A
    // stream isn't a Map and so can't be taken for a page.
    return [...this.#objects.values()].find(
      (value): value is PdfDict => value instanceof Map && this.name(value.get('Type')) === 'Page',
    );
  }

  inherited(page: PdfDict, key: string): PdfValue | undefined {
    // The nearest value wins: first the page's own, then its parent's, and so on upward. A null
    // counts as missing.
    let from: PdfDict | undefined = page;
    for (let depth = 0; from && depth < deepest; depth++) {
      const value = this.get(from.get(key));
      if (value !== undefined && value !== null) return value;
      from = this.dict(from.get('Parent'));
    }
    return undefined;
  }

  get(value: PdfValue | undefined): PdfValue | undefined {
    let found = value;
    for (let depth = 0; found instanceof PdfRef && depth < deepest; depth++)
      found = this.#objects.get(found.number);
    // Still a reference after so many steps means a circle, which is treated like a missing
    // object.
    return found instanceof PdfRef ? undefined : found;
  }

  dict(value: PdfValue | undefined): PdfDict | undefined {
    const found = this.get(value);
    return found instanceof Map ? found : isStream(found) ? found.dict : undefined;
  }

  stream(value: PdfValue | undefined): PdfStream | undefined {
    const found = this.get(value);
    return isStream(found) ? found : undefined;
  }

  list(value: PdfValue | undefined): readonly PdfValue[] {
    const found = this.get(value);
    return Array.isArray(found) ? found : [];
  }

  number(value: PdfValue | undefined, usual = 0): number {
    const found = this.get(value);
    return typeof found === 'number' ? found : usual;
  }

  numbers(value: PdfValue | undefined): readonly number[] {
    // What isn't a number becomes 0 and isn't left out, so that the others keep their places.
    return this.list(value).map(each => this.number(each));
  }

  name(value: PdfValue | undefined): string | undefined {
    const found = this.get(value);
    return found instanceof PdfName ? found.name : undefined;
  }

  /** The names of a stream's filters, in the order in which they are undone. */
  filters(dict: PdfDict): readonly string[] {
    const stated = this.get(dict.get('Filter'));
    const list = stated instanceof PdfName ? [stated] : this.list(stated);
    // An entry that isn't a name becomes an empty one, which decode then refuses; left out, it
    // would shift the filters against their parameters.
    return list.map(each => this.name(each) ?? '');
  }

  /** Without the filter of a photo, which is left on. */
  decode(stream: PdfStream): Uint8Array {
    const known = this.#decoded.get(stream);
    if (known) return known;
    const parameters = this.get(stream.dict.get('DecodeParms'));
    // Parameters belong to the filter at the same place. A single dictionary goes with the first
    // filter.
    const settings = Array.isArray(parameters) ? parameters : [parameters];
    let { data } = stream;
    for (const [index, filter] of this.filters(stream.dict).entries()) {
      // The bytes are a JPEG from here on. With FlateDecode before it, the stream is inflated and
      // the JPEG inside is returned.
      if (filter === 'DCTDecode') break;
      if (filter !== 'FlateDecode') throw new Unsupported(`filter ${filter}`);
      data = this.#unpredicted(this.#inflated(data), this.dict(settings[index]));
    }
    this.#decoded.set(stream, data);
    return data;
  }

  #inflated(data: Uint8Array): Uint8Array {
    const pieces: Uint8Array[] = [];
    const inflate = new Unzlib(piece => {
      pieces.push(piece);
      this.#left -= piece.length;
      if (this.#left < 0) throw new Unsupported('stream too large');
    });
    // In slices, so that the limit ends it early.
    for (let at = 0; at < data.length; at += 4096)
      inflate.push(data.subarray(at, at + 4096), at + 4096 >= data.length);
    return joinArrays(pieces);
  }

  /** Rows may be stored by how they differ from their neighbors. */
  #unpredicted(data: Uint8Array, settings: PdfDict | undefined): Uint8Array {
    const predictor = this.number(settings?.get('Predictor'), 1);
    // Below 2 nothing was predicted. From 10 on, the number itself no longer matters, as the first
    // byte of a row names the way for that row.
    if (predictor < 2) return data;
    if (predictor < 10) throw new Unsupported('predictor');
    const bits = this.number(settings?.get('Colors'), 1) * this.number(settings?.get('BitsPerComponent'), 8);
    // How many bytes back the same part of the pixel to the left lies: 3 for three colors of 8
    // bits, and 1 when a pixel is smaller than a byte.
    const pixel = Math.max(1, Math.ceil(bits / 8));
    const length = Math.ceil((bits * this.number(settings?.get('Columns'), 1)) / 8);
    if (!(length > 0 && length <= mostDecoded)) throw new Unsupported('predictor');
    // A row takes one byte more than its pixels, for its way. An incomplete row at the end is
    // dropped.
    const rows = Math.floor(data.length / (length + 1));
    const plain = new Uint8Array(rows * length);
    for (let row = 0; row < rows; row++) {
      const way = data[row * (length + 1)]!;
      const start = row * length;
      for (let at = 0; at < length; at++) {
        // The neighbors are taken from the rows already restored, so the order from top to bottom
        // and from left to right matters. Those outside of the picture count as 0.
        const left = at < pixel ? 0 : plain[start + at - pixel]!;
        const above = row === 0 ? 0 : plain[start + at - length]!;
        const corner = row === 0 || at < pixel ? 0 : plain[start + at - length - pixel]!;
        // The sum wraps around at 256 when it is stored, as the format wants: 200 + 100 becomes
        // 44.
        plain[start + at] = data[row * (length + 1) + 1 + at]! + predicted(way, left, above, corner);
      }
    }
    return plain;
  }
}

function predicted(way: number, left: number, above: number, corner: number): number {
  if (way === 0) return 0;
  if (way === 1) return left;
  if (way === 2) return above;
  if (way === 3) return (left + above) >> 1;
  if (way !== 4) throw new Unsupported('PNG predictor');
  // The neighbor closest to left + above - corner is chosen, and a tie goes to left before above
  // before corner. For 10, 20 and 12 the estimate is 18 and the distances are 8, 2 and 6, so above
  // is taken.
  const [fromLeft, fromAbove, fromCorner] = [left, above, corner].map(each =>
    Math.abs(left + above - corner - each),
  );
  if (fromLeft! <= fromAbove! && fromLeft! <= fromCorner!) return left;
  return fromAbove! <= fromCorner! ? above : corner;
}

const isStream = (value: PdfValue | undefined): value is PdfStream =>
  typeof value === 'object' && value !== null && 'data' in value;
