// What a form field holds beside its text: its name, its state, and what there is to choose.
import { tried, u8, u16, u32, utf16 } from '#legacy/shared/bytes.ts';

export interface FormField {
  /** 0 for text, 1 for a box to tick, 2 for a list to choose from. */
  readonly type: number;
  /** The state or the number of the chosen entry; 25 when there is none. */
  readonly result: number;
  readonly name: string;
  readonly default: number;
  readonly entries: readonly string[];
}

/** The field at a byte of the data stream; nothing when none lies there. */
export const readFormField = (data: Uint8Array, at: number): FormField | undefined =>
  tried(() => formFieldAt(data, at + u16(data, at + 4)));

function formFieldAt(data: Uint8Array, from: number): FormField | undefined {
  if (u32(data, from) !== 0xffffffff || from + 10 > data.length) return undefined;
  const flags = u8(data, from + 4);
  const type = flags & 3;
  const reader = new TextReader(data, from + 10);
  const name = reader.text();
  let usual = 0;
  if (type === 0) reader.text();
  else usual = reader.word();
  const entries = type === 2 ? tried(() => listEntries(reader)) : undefined;
  return { type, result: (flags >> 2) & 31, name, default: usual, entries: entries ?? [] };
}

/** Five texts of help and macros stand before the entries. */
function listEntries(reader: TextReader): readonly string[] {
  for (let index = 0; index < 5; index++) reader.text();
  if (reader.word() !== 0xffff) return [];
  const count = reader.word();
  reader.word();
  const entries: string[] = [];
  while (entries.length < count && reader.hasMore) entries.push(reader.letters());
  return entries;
}

/** Reads one text after another; each says first how long it is. */
class TextReader {
  readonly #data: Uint8Array;
  #at: number;

  constructor(data: Uint8Array, at: number) {
    this.#data = data;
    this.#at = at;
  }

  get hasMore(): boolean {
    return this.#at + 2 <= this.#data.length;
  }

  word(): number {
    this.#at += 2;
    return u16(this.#data, this.#at - 2);
  }

  letters(): string {
    const count = this.word();
    this.#at += count * 2;
    return utf16(this.#data, this.#at - count * 2, count);
  }

  /** With the zero that ends it. */
  text(): string {
    const text = this.letters();
    this.word();
    return text;
  }
}
