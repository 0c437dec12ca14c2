// The scanner under every XML tree: it cuts a text into tokens and notes where names and attributes lie.

/** The kinds of token that `XmlTokens.next` gives; `DONE` is falsy, so a loop can run on it. */
const DONE = 0;
export const TEXT = 1;
export const START = 2;
export const EMPTY = 3;
export const END = 4;
export const CDATA = 5;
/** A comment, a processing instruction or a declaration: nothing of it is in any parsed tree. */
const OTHER = 6;
/** A `<` that begins no token, such as a tag that never ends; it takes all the rest of the text. */
export const BROKEN = 7;

const SPACE = 32;
const BANG = 33;
const QUOTE = 34;
const APOSTROPHE = 39;
const SLASH = 47;
const LESS = 60;
const EQUALS = 61;
const GREATER = 62;
const QUESTION = 63;

/**
 * One pass over an XML text. After each `next` the fields tell where the token lies; they change with the next
 * call. Nothing is copied out of the text, and nothing but the token borders is checked: `oddTag` tells that the
 * attributes of a tag could not be told apart.
 */
export class XmlTokens {
  text: string;
  /** How much of the whole text lay before `text`, which of a text in pieces holds the last ones only. */
  before = 0;
  /** Where the token begins and ends. */
  start = 0;
  end: number;
  /** Of a tag: where its name ends; it begins after `<`, or after `</` of an end tag. */
  nameEnd = 0;
  /** Of a start tag: four offsets for each attribute: its name's start and end, its value's start and end. */
  readonly attributes: number[] = [];
  /** How many numbers of `attributes` belong to this tag. */
  attributesLength = 0;
  oddTag = false;

  constructor(text: string, from = 0) {
    this.text = text;
    this.end = from;
  }

  /** Puts more text behind the token that the scanner stands on, which `next` then reads again. */
  extend(piece: string): void {
    this.text = this.text.slice(this.start) + piece;
    this.before += this.start;
    this.end = 0;
  }

  next(): number {
    const { text } = this;
    const start = this.end;
    this.start = start;
    if (start >= text.length) return DONE;
    if (text.charCodeAt(start) !== LESS) {
      const next = text.indexOf('<', start);
      this.end = next < 0 ? text.length : next;
      return TEXT;
    }
    switch (text.charCodeAt(start + 1)) {
      case SLASH:
        return this.#endTag(start);
      case BANG:
        return this.#declaration(start);
      case QUESTION:
        return this.#closeAt('?>', start + 2, OTHER) || this.#unquotedEnd(start, OTHER);
      default:
        return this.#startTag(start);
    }
  }

  #endTag(start: number): number {
    const { text } = this;
    const close = text.indexOf('>', start + 2);
    if (close < 0) return this.#broken();
    let nameEnd = close;
    while (text.charCodeAt(nameEnd - 1) <= SPACE) nameEnd--;
    this.nameEnd = nameEnd;
    this.end = close + 1;
    return END;
  }

  #declaration(start: number): number {
    const { text } = this;
    if (text.startsWith('<!--', start)) {
      return this.#closeAt('-->', start + 4, OTHER) || this.#unquotedEnd(start, OTHER);
    }
    if (text.startsWith('<![CDATA[', start)) {
      return this.#closeAt(']]>', start + 9, CDATA) || this.#unquotedEnd(start, OTHER);
    }
    return this.#unquotedEnd(start, OTHER);
  }

  #closeAt(close: string, from: number, kind: number): number {
    const at = this.text.indexOf(close, from);
    if (at < 0) return DONE;
    this.end = at + close.length;
    return kind;
  }

  #unquotedEnd(start: number, kind: number): number {
    const { text } = this;
    for (let at = start + 1; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code === GREATER) {
        this.end = at + 1;
        return kind;
      }
      if (code === QUOTE || code === APOSTROPHE) {
        at = text.indexOf(code === QUOTE ? '"' : "'", at + 1);
        if (at < 0) return this.#broken();
      }
    }
    return this.#broken();
  }

  #startTag(start: number): number {
    const { text, attributes } = this;
    let at = start + 1;
    let code = text.charCodeAt(at);
    while (code > SPACE && code !== GREATER && code !== SLASH) code = text.charCodeAt(++at);
    this.nameEnd = at;
    this.attributesLength = 0;
    this.oddTag = false;
    let count = 0;
    for (;;) {
      while (code <= SPACE) code = text.charCodeAt(++at);
      if (code === GREATER) {
        this.end = at + 1;
        this.attributesLength = count;
        return START;
      }
      if (code === SLASH && text.charCodeAt(at + 1) === GREATER) {
        this.end = at + 2;
        this.attributesLength = count;
        return EMPTY;
      }
      const nameStart = at;
      while (code > SPACE && code !== EQUALS && code !== GREATER && code !== QUOTE && code !== APOSTROPHE) {
        code = text.charCodeAt(++at);
      }
      const nameEnd = at;
      while (code <= SPACE) code = text.charCodeAt(++at);
      if (code !== EQUALS || nameEnd === nameStart) return this.#oddTag(start);
      do code = text.charCodeAt(++at);
      while (code <= SPACE);
      if (code !== QUOTE && code !== APOSTROPHE) return this.#oddTag(start);
      const close = text.indexOf(code === QUOTE ? '"' : "'", at + 1);
      if (close < 0) return this.#broken();
      attributes[count] = nameStart;
      attributes[count + 1] = nameEnd;
      attributes[count + 2] = at + 1;
      attributes[count + 3] = close;
      count += 4;
      at = close + 1;
      code = text.charCodeAt(at);
      // Two attributes without a space between them are no XML.
      if (code > SPACE && code !== GREATER && code !== SLASH) return this.#oddTag(start);
    }
  }

  /** Nothing after the break can be told, so the text ends there for whoever goes on. */
  #broken(): number {
    this.end = this.text.length;
    return BROKEN;
  }

  #oddTag(start: number): number {
    this.oddTag = true;
    this.attributesLength = 0;
    const found = this.#unquotedEnd(start, START);
    return found === START && this.text.charCodeAt(this.end - 2) === SLASH ? EMPTY : found;
  }
}
