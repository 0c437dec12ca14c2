// Puts the atoms of a broken line where they are seen: aligned, spread, and in visual order.

import type { TextAlign } from '#drawing/model/text.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { levelOrder } from '#painting/text/bidi.ts';
import { isElastic } from '#painting/text/break-opportunities.ts';
import type { LinePiece } from '#text/model/text-layout.ts';
import type { Atom } from './atoms.ts';
import type { BrokenLine, PlacedAtom } from './break-lines.ts';

export interface Arrangement {
  readonly align: TextAlign;
  /** The paragraph runs from right to left: its room was counted from the column's right edge. */
  readonly rtl: boolean;
  /** The column's width. */
  readonly width: number;
  /** Where lines end, from the edge at which reading begins; infinite for text that doesn't wrap. */
  readonly end: number;
}

export interface ArrangedLine {
  /** In visual order between two tabs. */
  readonly pieces: readonly LinePiece[];
  readonly x: number;
  readonly width: number;
}

/** `start` is where the line's text begins, from the edge at which reading begins. */
export function arrangeLine(line: BrokenLine, start: number, arrangement: Arrangement): ArrangedLine {
  const { rtl, width: column } = arrangement;
  const inked = inkedCount(line.atoms);
  const spread = spreadLine(line, inked, arrangement);
  const last = spread[inked - 1];
  const end = last ? last.x + last.width : start;
  const shift = spread === line.atoms ? shiftOf(arrangement, end) : 0;
  const left = (rtl ? column - end : start) + shift;
  const seen = inSeenOrder(spread, inked, arrangement);
  const pieces = joined(shift ? seen.map(each => ({ ...each, x: each.x + shift })) : seen);
  return { pieces, x: left, width: end - start };
}

/** Blanks and breaks at a line's end reach into the margin. */
function inkedCount(atoms: readonly PlacedAtom[]): number {
  let count = atoms.length;
  while (count > 0 && /blank|break/.test(atoms[count - 1]!.atom.kind)) count--;
  return count;
}

/** By how much the line moves to the right, from where its room begins. */
function shiftOf({ align, rtl, width, end: roomEnd }: Arrangement, end: number): number {
  const right = Number.isFinite(roomEnd) ? roomEnd : width;
  // Text that doesn't wrap may be wider than its shape, and reaches out on the sides that its alignment leaves.
  const free = right - end;
  if (free < 0 && Number.isFinite(roomEnd)) return 0;
  if (align === 'center') return rtl ? -free / 2 : free / 2;
  const side = align === 'right' ? 'right' : align === 'left' ? 'left' : rtl ? 'right' : 'left';
  if (rtl) return side === 'left' ? -free : 0;
  return side === 'right' ? free : 0;
}

type Spread = readonly (PlacedAtom & { readonly letterGap?: number; readonly lastGap?: number })[];

/** Filled lines share what is left of their room among blanks or letters; others come back as they are. */
function spreadLine(line: BrokenLine, inked: number, { align, end }: Arrangement): Spread {
  const { atoms, isLast } = line;
  const last = atoms[inked - 1];
  const spare = last ? end - last.x - last.width : 0;
  if (!Number.isFinite(end) || spare <= 0 || !last) return atoms;
  const spreadsLetters = align === 'distribute' || align === 'thaiDistribute';
  const fills = align === 'justify' || align === 'justifyLow' || spreadsLetters;
  if (!fills || (isLast && align !== 'distribute')) return atoms;
  const first = atoms.findLastIndex(({ atom }, at) => at < inked && atom.kind === 'tab') + 1;
  return spreadsLetters
    ? spreadLetters(atoms, first, inked, spare)
    : spreadBlanks(atoms, first, inked, spare);
}

function spreadLetters(atoms: readonly PlacedAtom[], first: number, inked: number, spare: number): Spread {
  const counts = atoms.map(({ atom }, at) =>
    at >= first && at < inked ? graphemeSegments(atom.shown).length : 0,
  );
  const gaps = counts.reduce((sum, count) => sum + count, -1);
  if (gaps < 1) return atoms;
  const letterGap = spare / gaps;
  let moved = 0;
  return atoms.map((each, at) => {
    const more = counts[at]! * letterGap;
    const isEnd = at === inked - 1;
    const spread = {
      ...each,
      x: each.x + moved,
      width: each.width + more - (isEnd ? letterGap : 0),
      letterGap,
      ...(isEnd && { lastGap: letterGap }),
    };
    moved += more;
    return spread;
  });
}

/** Blanks grow; between characters that are written without blanks, the gaps do. */
function spreadBlanks(atoms: readonly PlacedAtom[], first: number, inked: number, spare: number): Spread {
  const begins = atoms.findIndex(({ atom }, at) => at >= first && atom.kind !== 'blank');
  const opens = ({ atom }: PlacedAtom, at: number) =>
    at >= begins &&
    at < inked - 1 &&
    ((atom.kind === 'blank' && isElastic(atom.shown)) || (atom.kind === 'word' && atom.breaksAfter));
  const gaps = atoms.filter(opens).length;
  if (gaps === 0) return atoms;
  let moved = 0;
  return atoms.map((each, at) => {
    const x = each.x + moved;
    if (!opens(each, at)) return { ...each, x };
    moved += spare / gaps;
    return each.atom.kind === 'blank' ? { ...each, x, width: each.width + spare / gaps } : { ...each, x };
  });
}

/** Reverses what runs from right to left, between two tabs; blanks at the line's end stay behind it. */
function inSeenOrder(atoms: Spread, inked: number, { rtl, width: column }: Arrangement): Spread {
  if (!rtl && !atoms.some(({ atom }) => atom.level)) return atoms;
  const seen: (Spread[number] & { x: number })[] = [];
  let from = 0;
  while (from < atoms.length) {
    let to = from + 1;
    if (atoms[from]!.atom.kind !== 'tab') {
      while (to < atoms.length && to !== inked && atoms[to]!.atom.kind !== 'tab') to++;
    }
    const field = atoms.slice(from, to);
    const last = field.at(-1)!;
    let x = rtl ? column - last.x - last.width : field[0]!.x;
    for (const at of levelOrder(field.map(({ atom }) => atom.level ?? (rtl ? 1 : 0)))) {
      const each = field[at]!;
      const gap = (field[at + 1]?.x ?? each.x + each.width) - each.x - each.width;
      seen.push({ ...each, x });
      x += each.width + gap;
    }
    from = to;
  }
  return seen;
}

const isText = ({ kind }: Atom) => kind === 'word' || kind === 'blank';

const isRtl = ({ atom }: PlacedAtom) => ((atom.level ?? 0) & 1) === 1;

/** Neighbors of one span are drawn as one text; words that a filled line moved apart stay by themselves. */
function joined(atoms: Spread): LinePiece[] {
  const pieces: LinePiece[] = [];
  let last: Spread[number] | undefined;
  for (const each of atoms) {
    const { atom, x, width, letterGap, lastGap } = each;
    const { span, start, end, shown } = atom;
    const rtl = isRtl(each);
    const before = pieces.at(-1);
    const follows =
      before !== undefined &&
      last !== undefined &&
      before.span === span &&
      (before.rtl ?? false) === rtl &&
      (rtl ? end === before.start : start === before.end) &&
      isText(atom) &&
      isText(last.atom) &&
      isAsWide(last) &&
      isAsWide(each) &&
      Math.abs(before.x + before.width - x) < 1e-6;
    last = each;
    if (follows) {
      pieces[pieces.length - 1] = {
        ...before,
        start: Math.min(before.start, start),
        end: Math.max(before.end, end),
        text: rtl ? shown + before.text : before.text + shown,
        width: before.width + width,
        ...(lastGap && { lastGap }),
      };
      continue;
    }
    const spacing = letterGap ? (span.font.letterSpacing ?? 0) + letterGap : 0;
    pieces.push({
      span,
      start,
      end,
      text: shown,
      x,
      width,
      ...(rtl && { rtl }),
      ...(spacing && { font: { ...span.font, letterSpacing: spacing } }),
      ...(lastGap && { lastGap }),
    });
  }
  return pieces;
}

/** Whether the piece is drawn as wide as its text is by itself; a blank of a filled line isn't. */
const isAsWide = ({ atom, width, letterGap }: Spread[number]) =>
  letterGap !== undefined || Math.abs(width - atom.width) < 1e-6;
