// Takes as much text as one line holds. A paragraph is broken by asking again from where the last line ended,
// each time with the room that there is: lines beside an object are shorter than others.
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { levelOrder } from '#painting/text/bidi.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { Atom, PreparedText } from './prepared-text.ts';
import { leaderText, nextTabStop, type TabRules } from './tab-stops.ts';
import type { LinePiece, LineRoom, PositionalTab, TextLine, TextRun } from './text-line.ts';

/** A place in prepared text: an atom, and how many of its characters lines before have taken. */
export interface TextPlace {
  readonly atom: number;
  readonly taken: number;
}

export const textStart: TextPlace = { atom: 0, taken: 0 };

export interface LineRules {
  readonly measure: TextMeasurer;
  readonly tabs: TabRules;
  readonly align?: 'left' | 'center' | 'right';
  /** The width of the column that the line stands in. */
  readonly column?: number;
  /** Blanks grow until the line fills its room; the last line stays as it is. */
  readonly justify?: boolean;
  /** The last line, and lines behind which somebody set a break, are filled too. */
  readonly justifyLast?: boolean;
  readonly justifyBreaks?: boolean;
  /**
   * The column's width, of a paragraph that runs from right to left: room, indents and tabs then count from its
   * right edge, while the line's own coordinates always count from its left.
   */
  readonly mirrorAt?: number;
  /** No line may end at an optional hyphen. */
  readonly unhyphenated?: boolean;
}

interface Placed<R extends TextRun> {
  readonly atom: Atom<R>;
  readonly start: number;
  readonly text: string;
  x: number;
  width: number;
  leader?: string;
  hyphen?: string;
}

interface Cut<R extends TextRun> {
  readonly placed: Placed<R>[];
  readonly next: TextPlace;
  readonly manualBreak?: boolean;
  /** Where the line ends; a tab stop beyond the room moves it. */
  readonly end: number;
}

/** Widths that differ by less are equal: layout must not turn on the last digit of a sum. */
const TOLERANCE = 0.02;

/** The next line of the text and the place behind it. The text is over when that place is behind its last atom. */
export function nextLine<R extends TextRun>(
  text: PreparedText<R>,
  from: TextPlace,
  room: LineRoom,
  rules: LineRules,
): { readonly line: TextLine<R>; readonly next: TextPlace } {
  const cut = fill(text.atoms, from, room, rules);
  const isLast = cut.next.atom >= text.atoms.length && !cut.manualBreak;
  const line = finishLine(cut, room, rules, isLast);
  return { line, next: cut.next };
}

function fill<R extends TextRun>(
  atoms: readonly Atom<R>[],
  from: TextPlace,
  room: LineRoom,
  rules: LineRules,
): Cut<R> {
  const placed: Placed<R>[] = [];
  let x = room.start;
  let { end } = room;
  let lastBreak: { readonly count: number; readonly next: TextPlace; readonly hyphen?: string } | undefined;
  const put = (atom: Atom<R>, start: number, text: string, width: number): Placed<R> => {
    const item = { atom, start, text, x, width };
    placed.push(item);
    x += width;
    return item;
  };
  const breakHere = (): Cut<R> => {
    const { count, next, hyphen } = lastBreak!;
    placed.length = count;
    if (hyphen) {
      const last = placed.at(-1)!;
      last.hyphen = hyphen;
      last.width = rules.measure.measure(hyphen, last.atom.run.font);
    }
    return { placed, next, end };
  };
  for (let at = from.atom; at < atoms.length; at++) {
    const atom = atoms[at]!;
    const taken = at === from.atom ? from.taken : 0;
    const next = { atom: at + 1, taken: 0 };
    if (atom.kind === 'break') {
      put(atom, atom.start, atom.text, 0);
      return { placed, next, manualBreak: true, end };
    }
    if (atom.kind === 'tab') {
      const { positionalTab } = atom.run;
      const stop = positionalTab ? placeInLine(positionalTab, room, rules) : nextTabStop(x, rules.tabs);
      if (!stop.own && stop.position > end + TOLERANCE && placed.length > 0) {
        return { placed, next: { atom: at, taken: 0 }, end };
      }
      const width = tabWidth(atoms, at, x, stop, rules);
      if (stop.own) end = Math.max(end, stop.position);
      const item = put(atom, atom.start, atom.text, width);
      const leader = leaderText(stop.leader, width, item.x, glyph =>
        rules.measure.measure(glyph, atom.run.font),
      );
      if (leader) item.leader = leader.text;
      lastBreak = { count: placed.length, next };
      continue;
    }
    if (atom.kind === 'softHyphen') {
      put(atom, atom.start, atom.text, 0);
      const fits = x + rules.measure.measure('-', atom.run.font) <= end + TOLERANCE;
      if (fits && !rules.unhyphenated) lastBreak = { count: placed.length, next, hyphen: '-' };
      continue;
    }
    const text = taken ? atom.text.slice(taken) : atom.text;
    const width = taken ? rules.measure.measure(text, atom.run.font) : atom.width;
    if (atom.kind !== 'blank' && x + width > end + TOLERANCE) {
      if (lastBreak) return breakHere();
      const fitting =
        atom.kind === 'object' ? 0 : fittingPart(text, end - x, atom, rules, placed.length === 0);
      if (fitting > 0 && fitting < text.length) {
        const part = text.slice(0, fitting);
        put(atom, atom.start + taken, part, rules.measure.measure(part, atom.run.font));
        return { placed, next: { atom: at, taken: taken + fitting }, end };
      }
      if (placed.length > 0) return { placed, next: { atom: at, taken }, end };
    }
    put(atom, atom.start + taken, text, width);
    if (atom.breaksAfter) lastBreak = { count: placed.length, next };
  }
  return { placed, next: { atom: atoms.length, taken: 0 }, end };
}

/** How many characters of a word that is longer than a line stand on this one; an empty line takes at least one. */
function fittingPart<R extends TextRun>(
  text: string,
  room: number,
  { run }: Atom<R>,
  { measure }: LineRules,
  isFirst: boolean,
): number {
  let fitting = 0;
  for (const character of graphemeSegments(text)) {
    const longer = fitting + character.length;
    const fits = measure.measure(text.slice(0, longer), run.font) <= room + TOLERANCE;
    if (!fits && (fitting > 0 || !isFirst)) break;
    fitting = longer;
    if (!fits) break;
  }
  return fitting;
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

function finishLine<R extends TextRun>(
  { placed, manualBreak, end }: Cut<R>,
  room: LineRoom,
  rules: LineRules,
  isLast: boolean,
): TextLine<R> {
  let inked = placed.length;
  while (inked > 0 && hangs(placed[inked - 1]!)) inked--;
  const inkEnd = inked > 0 ? placed[inked - 1]!.x + placed[inked - 1]!.width : room.start;
  const spare = Math.max(0, end - inkEnd);
  const fills = rules.justify && (isLast ? rules.justifyLast : !manualBreak || rules.justifyBreaks);
  const stretched = fills ? stretch(placed, inked, spare) : false;
  const { mirrorAt } = rules;
  const align = mirrorAt === undefined ? rules.align : turned(rules.align);
  const shift = stretched ? 0 : align === 'right' ? spare : align === 'center' ? spare / 2 : 0;
  if (shift > 0) for (const item of placed) item.x += shift;
  const start = placed[0]?.x ?? room.start + shift;
  const width = (stretched ? end : inkEnd + shift) - start;
  const hasLevels = mirrorAt !== undefined || placed.some(item => item.atom.level);
  if (hasLevels) orderVisually(placed, inked, mirrorAt);
  return {
    runs: joined(placed, stretched),
    x: mirrorAt === undefined ? start : mirrorAt - start - width,
    width,
    ...lineHeight(placed, rules.measure),
    ...(manualBreak && { manualBreak }),
  };
}

const turned = (align: LineRules['align']) =>
  align === 'right' ? 'left' : align === 'center' ? 'center' : 'right';

const hangs = ({ atom, hyphen }: Placed<TextRun>): boolean =>
  !hyphen &&
  (atom.kind === 'break' ||
    atom.kind === 'softHyphen' ||
    (atom.kind === 'blank' && !atom.run.significantWhitespace));

/** Widens the blanks behind the last tab, or the gaps between ideographs; false where there is nothing to widen. */
function stretch<R extends TextRun>(placed: Placed<R>[], inked: number, spare: number): boolean {
  if (spare <= 0) return true;
  const firstGap = placed.findLastIndex(({ atom }, at) => at < inked && atom.kind === 'tab') + 1;
  const opens = ({ atom }: Placed<R>, at: number) =>
    at >= firstGap && at < inked - 1 && (atom.kind === 'blank' || (atom.kind === 'word' && atom.breaksAfter));
  const gaps = placed.filter(opens).length;
  if (gaps === 0) return false;
  let moved = 0;
  for (const [at, item] of placed.entries()) {
    item.x += moved;
    if (!opens(item, at)) continue;
    if (item.atom.kind === 'blank') item.width += spare / gaps;
    moved += spare / gaps;
  }
  return true;
}

/** Puts the pieces between two tabs in the order in which they are seen, and all of them where the reader begins. */
function orderVisually<R extends TextRun>(
  placed: Placed<R>[],
  inked: number,
  mirrorAt: number | undefined,
): void {
  const base = mirrorAt === undefined ? 0 : 1;
  let from = 0;
  while (from < placed.length) {
    let to = from + 1;
    if (placed[from]!.atom.kind !== 'tab') {
      while (to < placed.length && placed[to]!.atom.kind !== 'tab' && to !== inked) to++;
    }
    const field = placed.slice(from, to);
    const left = field[0]!.x;
    const right = field.at(-1)!.x + field.at(-1)!.width;
    let x = mirrorAt === undefined ? left : mirrorAt - right;
    const gap = new Map(field.map((item, at) => [item, (field[at + 1]?.x ?? right) - item.x - item.width]));
    for (const at of levelOrder(field.map(item => item.atom.level ?? base))) {
      const item = field[at]!;
      item.x = x;
      x += item.width + gap.get(item)!;
    }
    from = to;
  }
}

/** Neighbors of one run become one piece again; in a filled line every word and gap stays a piece of its own. */
function joined<R extends TextRun>(placed: readonly Placed<R>[], stretched: boolean): LinePiece<R>[] {
  const pieces: LinePiece<R>[] = [];
  let last: Placed<R> | undefined;
  for (const item of placed) {
    const { atom, start, text, x, width, leader, hyphen } = item;
    const rtl = ((atom.level ?? 0) & 1) === 1;
    const before = pieces.at(-1);
    const follows =
      !stretched &&
      before !== undefined &&
      before.run === atom.run &&
      !before.leader &&
      last?.atom.kind !== 'tab' &&
      atom.kind !== 'tab' &&
      (before.rtl ?? false) === rtl &&
      Math.abs(rtl ? x + width - before.x : before.x + before.width - x) < TOLERANCE;
    last = item;
    if (follows) {
      pieces[pieces.length - 1] = {
        ...before,
        text: before.text + text,
        x: Math.min(before.x, x),
        width: before.width + width,
        ...(hyphen && { hyphen }),
      };
      continue;
    }
    pieces.push({
      run: atom.run,
      start,
      text,
      x,
      width,
      ...(rtl && { rtl }),
      ...(leader && { leader }),
      ...(hyphen && { hyphen }),
    });
  }
  return pieces;
}

/** Blanks make a line higher only where there is nothing else. */
function lineHeight<R extends TextRun>(
  placed: readonly Placed<R>[],
  measure: TextMeasurer,
): { readonly height: number; readonly baseline: number } {
  const inked = placed.filter(({ atom }) => atom.kind !== 'blank' && atom.kind !== 'break');
  let ascent = 0;
  let descent = 0;
  let last: TextRun | undefined;
  for (const { atom } of inked.length ? inked : placed) {
    const { run } = atom;
    if (run === last) continue;
    last = run;
    const extent = run.extent ?? fontExtent(run, measure);
    ascent = Math.max(ascent, extent.ascent);
    descent = Math.max(descent, extent.descent);
  }
  return { height: ascent + descent, baseline: ascent };
}

/** How far a run's text reaches above and below the line's baseline. */
export function fontExtent({ font, text, baselineShift = 0 }: TextRun, measure: TextMeasurer) {
  const metrics = measure.fontMetrics(font, text) ?? { ascent: 0.95 * font.size, descent: 0.25 * font.size };
  return { ascent: metrics.ascent - baselineShift, descent: metrics.descent + baselineShift };
}
