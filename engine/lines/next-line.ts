// Takes as much text as one line holds. A paragraph is broken by asking again from where the last line ended,
// each time with the room that there is: lines beside an object are shorter than others.
import { levelOrder } from '#painting/text/bidi.ts';
import { isElastic } from '#painting/text/break-opportunities.ts';
import type { FontMetrics, TextMeasurer } from '#types/text-measurer.ts';
import { type Cut, fillLine, type TextPlace, TOLERANCE } from './fill-line.ts';
import type { LineRules } from './line-rules.ts';
import type { Placed, PreparedText } from './prepared-text.ts';
import type { LineExtent, LinePiece, LineRoom, TextLine, TextRun } from './text-line.ts';

/** The next line of the text and the place behind it. The text is over when that place is behind its last atom. */
export function nextLine<R extends TextRun>(
  text: PreparedText<R>,
  from: TextPlace,
  room: LineRoom,
  rules: LineRules,
): { readonly line: TextLine<R>; readonly next: TextPlace } {
  const cut = fillLine(text.atoms, from, room, rules);
  const isLast = cut.next.atom >= text.atoms.length && !cut.manualBreak;
  const line = finishLine(cut, room, rules, isLast);
  return { line, next: cut.next };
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
  // Blanks that shrank for one more word do so on every line, the last one too.
  const isSqueezed = inkEnd > end + TOLERANCE && rules.justify;
  const spare = isSqueezed ? end - inkEnd : Math.max(0, end - inkEnd);
  const fills =
    isSqueezed || (rules.justify && (isLast ? rules.justifyLast : !manualBreak || rules.justifyBreaks));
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

/** A line may end behind them, but they hold their words together. */
const endsWithStroke = /[-‐–—/]$/;

/** Widens the blanks behind the last tab, or the gaps between ideographs; false where there is nothing to widen. */
function stretch<R extends TextRun>(placed: Placed<R>[], inked: number, spare: number): boolean {
  if (spare === 0) return true;
  const firstGap = placed.findLastIndex(({ atom }, at) => at < inked && atom.kind === 'tab') + 1;
  const opens = ({ atom }: Placed<R>, at: number) =>
    at >= firstGap &&
    at < inked - 1 &&
    ((atom.kind === 'blank' && isElastic(atom.text)) ||
      (atom.kind === 'word' && atom.breaksAfter && !endsWithStroke.test(atom.text)));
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
      before.text !== '' &&
      text !== '' &&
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

/**
 * Blanks make a line higher only where there is nothing else. The room that a font asks for between lines belongs to its own
 * text: a raised sign or a bullet makes a line higher only where it reaches beyond that.
 */
function lineHeight<R extends TextRun>(
  placed: readonly Placed<R>[],
  measure: TextMeasurer,
): { readonly height: number; readonly baseline: number } {
  const inked = placed.filter(({ atom }) => atom.kind !== 'blank' && atom.kind !== 'break');
  let ascent = 0;
  let descent = 0;
  let highest = 0;
  let last: TextRun | undefined;
  for (const { atom } of inked.length ? inked : placed) {
    const { run } = atom;
    if (run === last) continue;
    last = run;
    const extent = run.extent ?? fontExtent(run, measure);
    const half = (extent.leading ?? 0) / 2;
    ascent = Math.max(ascent, extent.ascent - half);
    descent = Math.max(descent, extent.descent - half);
    highest = Math.max(highest, extent.ascent + extent.descent);
  }
  const height = Math.max(ascent + descent, highest);
  return { height, baseline: ascent + (height - ascent - descent) / 2 };
}

/** How far a run's text reaches above and below the line's baseline, with what its font asks for between lines. */
export function fontExtent({ font, text, baselineShift = 0 }: TextRun, measure: TextMeasurer): LineExtent {
  const metrics: FontMetrics & { readonly lineGap?: number } = measure.fontMetrics(font, text) ?? {
    ascent: 0.95 * font.size,
    descent: 0.25 * font.size,
  };
  return {
    ascent: metrics.ascent - baselineShift,
    descent: metrics.descent + baselineShift,
    leading: metrics.lineGap ?? 0,
  };
}
