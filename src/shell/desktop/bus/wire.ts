// How values travel on the desktop's message bus: each by its signature, at a place that suits its size.

export interface Variant {
  /**
   * One complete type: only the first type of the signature is written or read.
   */
  readonly signature: string;
  readonly value: BusValue;
}
/**
 * Structs, dictionary entries and arrays are all plain arrays here; only the signature tells them
 * apart.
 */
export type BusValue = string | number | boolean | Variant | readonly BusValue[];

/**
 * An array has one inner type, that of its entries; a struct has one for each member; the others
 * have none.
 */
interface Type {
  readonly code: string;
  readonly inner: readonly Type[];
}

/**
 * A dictionary entry is laid out like a struct, so both become '(' once parsed.
 */
const structs: Readonly<Record<string, string>> = { '(': ')', '{': '}' };
/**
 * The multiple at which a value starts, and for plain numbers also their length in bytes. Codes
 * not listed take 4, among them strings and arrays, which start with a length of that size.
 */
const sizes: Readonly<Record<string, number>> = { y: 1, g: 1, v: 1, n: 2, q: 2, x: 8, t: 8, d: 8, '(': 8 };
const sizeOf = ({ code }: Type) => sizes[code] ?? 4;

/**
 * Parses recursively: 'a{sv}' becomes an array whose inner type is a struct of 's' and 'v'.
 */
function typesOf(signature: string): readonly Type[] {
  let at = 0;
  const next = (): Type => {
    const code = signature[at++];
    // Also ends the loop over a struct that is never closed.
    if (code === undefined) throw new Error(`A signature ends too soon: ${signature}`);
    if (code === 'a') return { code, inner: [next()] };
    const end = structs[code];
    if (end === undefined) return { code, inner: [] };
    const inner: Type[] = [];
    while (signature[at] !== end) inner.push(next());
    at += 1;
    return { code: '(', inner };
  };
  const types: Type[] = [];
  while (at < signature.length) types.push(next());
  return types;
}

/**
 * Alignment counts from the first byte of the result, so it must be placed at a multiple of 8
 * within a message.
 */
export function written(signature: string, values: readonly BusValue[]): Buffer {
  const writer = new Writer();
  for (const [index, type] of typesOf(signature).entries()) writer.add(type, values[index]!);
  return Buffer.from(writer.bytes);
}

class Writer {
  readonly bytes: number[] = [];

  align(size: number): void {
    while (this.bytes.length % size !== 0) this.bytes.push(0);
  }

  /**
   * Lowest byte first: 258 in four bytes is 2, 1, 0, 0. It divides instead of shifting because
   * shifts in JavaScript stop at 32 bits. With `at` it overwrites bytes already there.
   */
  #number(value: number, size: number, at = this.bytes.length): void {
    for (let byte = 0; byte < size; byte++) this.bytes[at + byte] = Math.floor(value / 2 ** (8 * byte)) & 255;
  }

  add(type: Type, value: BusValue): void {
    const { code, inner } = type;
    this.align(sizeOf(type));
    if (code === '(')
      for (const [index, each] of inner.entries()) this.add(each, (value as BusValue[])[index]!);
    else if (code === 'a') this.#list(inner[0]!, value as readonly BusValue[]);
    else if (code === 'v') {
      // A variant brings its own signature, and its value is aligned after that.
      const { signature, value: held } = value as Variant;
      this.#text(signature, 1);
      this.add(typesOf(signature)[0]!, held);
    } else if (typeof value === 'string') this.#text(value, code === 'g' ? 1 : 4);
    else this.#number(Number(value), sizeOf(type));
  }

  #text(text: string, lengthSize: number): void {
    const bytes = Buffer.from(text);
    // Counts bytes, not characters, and leaves out the closing zero: 'é' has length 2.
    this.#number(bytes.length, lengthSize);
    this.bytes.push(...bytes, 0);
  }

  /** Its length in bytes doesn't count what aligns the first entry. */
  #list(type: Type, values: readonly BusValue[]): void {
    // The length is known only after the entries are written, so four bytes are held free and
    // filled in last. One string 'a' makes 4 + 1 + 1 = 6.
    const at = this.bytes.length;
    this.#number(0, 4);
    this.align(sizeOf(type));
    const start = this.bytes.length;
    for (const value of values) this.add(type, value);
    this.#number(this.bytes.length - start, 4, at);
  }
}

/** Fails where the bytes end before the signature does. */
export function readValues(signature: string, bytes: Buffer): readonly BusValue[] {
  const reader = new Reader(bytes);
  return typesOf(signature).map(type => reader.next(type));
}

class Reader {
  readonly #bytes: Buffer;
  /**
   * Counted from the start of the given bytes, as the writer counts.
   */
  #at = 0;

  constructor(bytes: Buffer) {
    this.#bytes = bytes;
  }

  #align(size: number): void {
    this.#at = Math.ceil(this.#at / size) * size;
  }

  #take(size: number): Buffer {
    const taken = this.#bytes.subarray(this.#at, this.#at + size);
    // A subarray past the end is silently shorter, so the length has to be compared.
    if (taken.length < size) throw new Error('A message of the desktop ends too soon.');
    this.#at += size;
    return taken;
  }

  next(type: Type): BusValue {
    const { code, inner } = type;
    const size = sizeOf(type);
    this.#align(size);
    if (code === '(') return inner.map(each => this.next(each));
    if (code === 'a') return this.#list(inner[0]!);
    if (code === 'v') {
      const signature = this.#text(1);
      return { signature, value: this.next(typesOf(signature)[0]!) };
    }
    if (code === 's' || code === 'o') return this.#text(4);
    if (code === 'g') return this.#text(1);
    // A boolean takes four bytes on the wire.
    if (code === 'b') return this.#take(4).readUInt32LE() === 1;
    if (code === 'd') return this.#take(8).readDoubleLE();
    if (size === 8) return Number(this.#take(8).readBigInt64LE());
    return code === 'i' || code === 'n'
      ? this.#take(size).readIntLE(0, size)
      : this.#take(size).readUIntLE(0, size);
  }

  #text(lengthSize: number): string {
    // The inner take reads the length and the outer one the text; the closing zero, which the
    // length leaves out, is stepped over next.
    const text = this.#take(this.#take(lengthSize).readUIntLE(0, lengthSize)).toString();
    this.#take(1);
    return text;
  }

  #list(type: Type): readonly BusValue[] {
    const length = this.#take(4).readUInt32LE();
    this.#align(sizeOf(type));
    // Measured after the alignment, which takes place even for an empty array, just as the writer
    // does it.
    const end = this.#at + length;
    const values: BusValue[] = [];
    while (this.#at < end) values.push(this.next(type));
    return values;
  }
}
