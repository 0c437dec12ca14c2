// Takes the text of one line: word after word until one doesn't fit.
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { LineRules } from './line-rules.ts';
import type { Atom, Placed } from './prepared-text.ts';
import { leaderText, nextTabStop } from './tab-stops.ts';
import type { LineRoom, PositionalTab, TextRun } from './text-line.ts';
import { compressOrWrap } from './word-spaces.ts';

/** A place in prepared text: an atom, and how many of its characters lines before have taken. */
export interface TextPlace {
  readonly atom: number;
  readonly taken: number;
}

export const textStart: TextPlace = { atom: 0, taken: 0 };

export interface Cut<R extends TextRun> {
  readonly placed: Placed<R>[];
  readonly next: TextPlace;
  readonly manualBreak?: boolean;
  /** Where the line ends; a tab stop beyond the room moves it. */
  readonly end: number;
}

/** Widths that differ by less are equal: layout must not turn on the last digit of a sum. */
export const TOLERANCE = 0.02;
const WIDE_PUNCTUATION = /[、。，．：；！？（）［］｛｝「」『』【】〔〕《》〈〉]/g;
/** Few lines hold as many characters. */
const LONG_WORD = 1000;

export function fillLine<R extends TextRun>(
  atoms: readonly Atom<R>[],
  from: TextPlace,
  room: LineRoom,
  rules: LineRules,
): Cut<R> {
  return new LineFill(atoms, room, rules).fill(from);
}

interface BreakPlace {
  /** How many pieces stand before it. */
  readonly count: number;
  readonly next: TextPlace;
  readonly hyphen?: string;
}

class LineFill<R extends TextRun> {
  readonly #atoms: readonly Atom<R>[];
  readonly #room: LineRoom;
  readonly #rules: LineRules;
  readonly #placed: Placed<R>[] = [];
  #x: number;
  #end: number;
  #lastBreak: BreakPlace | undefined;

  constructor(atoms: readonly Atom<R>[], room: LineRoom, rules: LineRules) {
    this.#atoms = atoms;
    this.#room = room;
    this.#rules = rules;
    this.#x = room.start;
    this.#end = room.end;
  }

  fill(from: TextPlace): Cut<R> {
    for (let at = from.atom; at < this.#atoms.length; at++) {
      const taken = at === from.atom ? from.taken : 0;
      const cut = this.#take(this.#atoms[at]!, at, taken);
      if (cut) return cut;
    }
    return this.#cutAt({ atom: this.#atoms.length, taken: 0 });
  }

  /** Puts the atom on the line, or answers the line that ends before or in it. */
  #take(atom: Atom<R>, at: number, taken: number): Cut<R> | undefined {
    const next = { atom: at + 1, taken: 0 };
    if (atom.kind === 'break') {
      this.#put(atom, atom.start, atom.text, 0);
      return { ...this.#cutAt(next), manualBreak: true };
    }
    if (atom.kind === 'tab') return this.#takeTab(atom, at, next);
    if (atom.kind === 'softHyphen') {
      this.#put(atom, atom.start, atom.text, 0);
      const fits = this.#fits(this.#measure('-', atom));
      if (fits && !this.#rules.unhyphenated) this.#mayBreak(next, '-');
      return undefined;
    }
    const text = taken ? atom.text.slice(taken) : atom.text;
    const width = taken ? this.#restWidth(text, atom) : atom.width;
    const isOver = atom.kind !== 'blank' && !this.#fits(width) && !this.#squeezes(width, atom);
    const cut = isOver ? this.#breakAt(atom, at, taken, text) : undefined;
    if (cut) return cut;
    this.#put(atom, atom.start + taken, text, width);
    if (atom.breaksAfter) this.#mayBreak(next);
    return undefined;
  }

  /** What is left of a word of many lines, such as encoded data, is measured only as far as a line can go. */
  #restWidth(text: string, atom: Atom<R>): number {
    const beginning = text.slice(0, LONG_WORD);
    const width = this.#measure(beginning, atom);
    return beginning === text || !this.#fits(width) ? width : this.#measure(text, atom);
  }

  #takeTab(atom: Atom<R>, at: number, next: TextPlace): Cut<R> | undefined {
    const { positionalTab } = atom.run;
    const stop = positionalTab
      ? placeInLine(positionalTab, this.#room, this.#rules)
      : withinColumn(
          (this.#isWrapped(at) && this.#edgeStop()) || nextTabStop(this.#x, this.#rules.tabs),
          Math.max(this.#rules.column ?? Number.POSITIVE_INFINITY, this.#room.end),
        );
    // A page number without room behind its entry keeps its place at the edge, a line below.
    if (
      this.#placed.length > 0 &&
      stop.own &&
      stop.alignment === 'right' &&
      isWordAlone(this.#atoms, at + 1)
    ) {
      const { width } = tabField(this.#atoms, at + 1, this.#rules);
      if (this.#x + width > Math.max(this.#end, stop.position) + TOLERANCE)
        return this.#cutAt({ atom: at, taken: 0 });
    }
    const isBeyond = this.#placed.length > 0 && !stop.own && stop.position > this.#end + TOLERANCE;
    if (isBeyond && !this.#endsInTabs(at)) return this.#cutAt({ atom: at, taken: 0 });
    // With nothing behind the tab, only its leader goes on to the edge.
    const rest = stop.leader ? Math.max(0, this.#end - this.#x) : 0;
    const width = isBeyond ? rest : tabWidth(this.#atoms, at, this.#x, stop, this.#rules);
    if (stop.own) this.#end = Math.max(this.#end, stop.position);
    const item = this.#put(atom, atom.start, atom.text, width);
    const leader = leaderText(stop.leader, width, item.x, glyph => this.#measure(glyph, atom));
    if (leader) item.leader = leader.text;
    this.#mayBreak(next);
    return undefined;
  }

  /** Whether the tab begins a line that nobody began. */
  #isWrapped(at: number): boolean {
    return this.#placed.length === 0 && at > 0 && this.#atoms[at - 1]!.kind !== 'break';
  }

  #edgeStop(): ReturnType<typeof nextTabStop> | undefined {
    const stop = this.#rules.tabs.stops.findLast(({ alignment }) => alignment === 'right');
    return stop && { ...stop, own: true };
  }

  /** Tabs with nothing behind them begin no line of their own, unless they are underlined: forms have such lines. */
  #endsInTabs(from: number): boolean {
    for (let at = from; at < this.#atoms.length; at++) {
      const { kind, run } = this.#atoms[at]!;
      if (kind === 'tab' && run.font.underline) return false;
      if (kind === 'break') return true;
      if (kind !== 'tab' && kind !== 'blank') return false;
    }
    return true;
  }

  /** A word that doesn't fit breaks at a hyphen, or goes on the next line; one longer than a line breaks anywhere. */
  #breakAt(atom: Atom<R>, at: number, taken: number, text: string): Cut<R> | undefined {
    const hyphenated = this.#hyphenated(atom, at, taken);
    if (hyphenated) return hyphenated;
    if (this.#lastBreak) return this.#breakBack(this.#lastBreak);
    const isFirst = this.#placed.length === 0;
    const room = this.#end - this.#x;
    const fitting = atom.kind === 'object' ? 0 : fittingPart(text, room, atom, this.#rules, isFirst);
    if (fitting > 0 && fitting < text.length) {
      this.#put(
        atom,
        atom.start + taken,
        text.slice(0, fitting),
        this.#measure(text.slice(0, fitting), atom),
      );
      return this.#cutAt({ atom: at, taken: taken + fitting });
    }
    return isFirst ? undefined : this.#cutAt({ atom: at, taken });
  }

  /** Divides the word as late as it can be, also in a part of it that stands on the line already. */
  #hyphenated(atom: Atom<R>, at: number, taken: number): Cut<R> | undefined {
    const { hyphenate, hyphenationZone = 0, unhyphenated } = this.#rules;
    const start = this.#lastBreak?.count ?? 0;
    if (!hyphenate || unhyphenated || this.#end - this.#inkEnd(start) <= hyphenationZone) return undefined;
    const own = this.#divided(atom, at, taken, this.#x, hyphenate(at));
    if (own) return own;
    for (let index = this.#placed.length - 1; index >= start; index--) {
      const part = this.#placed[index]!;
      const place = at - this.#placed.length + index;
      const points = part.atom.kind === 'word' ? hyphenate(place) : [];
      const before = part.start - part.atom.start;
      const cut = this.#divided(part.atom, place, before, part.x, points, index);
      if (cut) return cut;
    }
    return undefined;
  }

  /** The line that ends at the last of some points of an atom whose text begins at `x`. */
  #divided(
    atom: Atom<R>,
    at: number,
    taken: number,
    x: number,
    points: readonly number[],
    count = this.#placed.length,
  ): Cut<R> | undefined {
    const widthTo = (point: number) => this.#measure(`${atom.text.slice(taken, point)}-`, atom);
    const fits = (point: number) => point > taken && x + widthTo(point) <= this.#end + TOLERANCE;
    const point = points.findLast(fits);
    if (point === undefined) return undefined;
    this.#placed.length = count;
    this.#x = x;
    const part = this.#put(atom, atom.start + taken, atom.text.slice(taken, point), widthTo(point));
    part.hyphen = '-';
    return this.#cutAt(point < atom.text.length ? { atom: at, taken: point } : { atom: at + 1, taken: 0 });
  }

  /** Where the text in front of a piece ends, without the blanks behind it. */
  #inkEnd(count: number): number {
    const last = this.#placed.slice(0, count).findLast(({ atom }) => atom.kind !== 'blank');
    return last ? last.x + last.width : this.#room.start;
  }

  #breakBack({ count, next, hyphen }: BreakPlace): Cut<R> {
    this.#placed.length = count;
    const last = this.#placed.at(-1);
    if (hyphen && last) {
      last.hyphen = hyphen;
      last.width = this.#measure(hyphen, last.atom);
    }
    return this.#cutAt(next);
  }

  /** What the punctuation of the line can give away. */
  #punctuationRoom(next: Atom<R>): number {
    const marksIn = ({ text, run }: Pick<Placed<R>, 'text'> & { readonly run: R }) =>
      ((text.match(WIDE_PUNCTUATION)?.length ?? 0) * run.font.size) / 2;
    return this.#placed.reduce(
      (room, { text, atom }) => room + marksIn({ text, run: atom.run }),
      marksIn({ text: next.text, run: next.run }),
    );
  }

  /** Whether the word fits once the blanks before it shrink, and that looks better than leaving it to the next line. */
  #squeezes(width: number, atom: Atom<R>): boolean {
    const { justify, leastBlank, narrowsPunctuation } = this.#rules;
    if (justify && narrowsPunctuation && this.#x + width - this.#end <= this.#punctuationRoom(atom))
      return true;
    if (!justify || leastBlank === undefined) return false;
    const overflow = this.#x + width - this.#end;
    return compressOrWrap(this.#placed, overflow, this.#end - this.#room.start, leastBlank) === 'compress';
  }

  #fits(width: number): boolean {
    return this.#x + width <= this.#end + TOLERANCE;
  }

  #measure(text: string, { run }: Atom<R>): number {
    return this.#rules.measure.measure(text, run.font);
  }

  #mayBreak(next: TextPlace, hyphen?: string): void {
    this.#lastBreak = { count: this.#placed.length, next, ...(hyphen && { hyphen }) };
  }

  #cutAt(next: TextPlace): Cut<R> {
    return { placed: this.#placed, next, end: this.#end };
  }

  #put(atom: Atom<R>, start: number, text: string, width: number): Placed<R> {
    const item: Placed<R> = { atom, start, text, x: this.#x, width };
    this.#placed.push(item);
    this.#x += width;
    return item;
  }
}

/** How many characters of a word that is longer than a line stand on this one; an empty line takes at least one. */
function fittingPart<R extends TextRun>(
  text: string,
  room: number,
  { run }: Atom<R>,
  { measure }: LineRules,
  isFirst: boolean,
): number {
  const fits = (length: number) => measure.measure(text.slice(0, length), run.font) <= room + TOLERANCE;
  let looked = LONG_WORD;
  while (looked < text.length && fits(looked)) looked *= 2;
  let fitting = 0;
  for (const character of graphemeSegments(text.slice(0, looked))) {
    const longer = fitting + character.length;
    const isWithin = fits(longer);
    if (!isWithin && (fitting > 0 || !isFirst)) break;
    fitting = longer;
    if (!isWithin) break;
  }
  return fitting;
}

/** A stop beyond the column leads to its edge, or to the next line where text would only begin there. */
function withinColumn(stop: ReturnType<typeof nextTabStop>, column: number): ReturnType<typeof nextTabStop> {
  if (stop.position <= column + TOLERANCE) return stop;
  const endsThere = stop.alignment === 'right' || stop.alignment === 'center' || stop.alignment === 'decimal';
  return endsThere ? { ...stop, alignment: 'right', position: column } : { ...stop, own: false };
}

function placeInLine(
  { alignment, relativeTo, leader }: PositionalTab,
  room: LineRoom,
  { column }: LineRules,
): ReturnType<typeof nextTabStop> {
  const { start, end } = relativeTo === 'margin' && column !== undefined ? { start: 0, end: column } : room;
  const position = alignment === 'left' ? start : alignment === 'right' ? end : (start + end) / 2;
  return { position, alignment, own: true, ...(leader && { leader }) };
}

function isWordAlone<R extends TextRun>(atoms: readonly Atom<R>[], at: number): boolean {
  const next = atoms[at + 1]?.kind;
  return atoms[at]?.kind === 'word' && (next === undefined || next === 'tab' || next === 'break');
}

function tabWidth<R extends TextRun>(
  atoms: readonly Atom<R>[],
  tab: number,
  x: number,
  stop: ReturnType<typeof nextTabStop>,
  rules: LineRules,
): number {
  const room = Math.max(0, stop.position - x);
  if (stop.alignment !== 'right' && stop.alignment !== 'center' && stop.alignment !== 'decimal') return room;
  const { width, decimal } = tabField(atoms, tab + 1, rules);
  const before = stop.alignment === 'center' ? width / 2 : stop.alignment === 'right' ? width : decimal;
  return Math.max(0, room - before);
}

/** The text up to the next tab or break: its width, and how much of it stands before its decimal symbol. */
function tabField<R extends TextRun>(
  atoms: readonly Atom<R>[],
  from: number,
  { measure, tabs }: LineRules,
): { readonly width: number; readonly decimal: number } {
  let width = 0;
  let blanks = 0;
  let decimal: number | undefined;
  for (let at = from; at < atoms.length; at++) {
    const { kind, text, run, width: own } = atoms[at]!;
    if (kind === 'tab' || kind === 'break') break;
    if (kind === 'blank') {
      blanks += own;
      continue;
    }
    const symbol = decimal === undefined ? decimalAt(text, tabs.decimalSymbol ?? '.') : -1;
    if (symbol >= 0) decimal = width + blanks + measure.measure(text.slice(0, symbol), run.font);
    width += blanks + own;
    blanks = 0;
  }
  return { width, decimal: decimal ?? width };
}

/** A symbol with a digit beside it; others end a sentence. */
function decimalAt(text: string, symbol: string): number {
  for (let at = text.indexOf(symbol); at >= 0; at = text.indexOf(symbol, at + 1)) {
    if (/\d/.test(text[at + 1] ?? '') || /\d/.test(text[at - 1] ?? '')) return at;
  }
  return -1;
}
