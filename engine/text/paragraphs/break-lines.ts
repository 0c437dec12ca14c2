// Breaks a paragraph into lines, each as full as its room allows.
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { type Atom, widthOf } from './atoms.ts';
import { fieldWidth, type TabStops, tabWidth } from './tab-stops.ts';

export interface LineRoom {
  /** Where the first line's text begins, and that of the others; from the edge at which reading begins. */
  readonly first: number;
  readonly others: number;
  /** Where lines end; infinite for text that doesn't wrap. */
  readonly end: number;
  readonly tabs: TabStops;
  /** East Asian punctuation may stand behind the end of a line that it would otherwise leave with its word. */
  readonly hangs: boolean;
  /** Words break anywhere. */
  readonly breaksWords: boolean;
}

/** An atom, or a part of one, where it stands on its line. */
export interface PlacedAtom {
  readonly atom: Atom;
  readonly x: number;
  readonly width: number;
}

export interface BrokenLine {
  readonly atoms: readonly PlacedAtom[];
  /** Somebody ended the line here, or the paragraph did. */
  readonly isLast: boolean;
}

/** Widths that differ by less are equal: layout must not turn on the last digit of a sum. */
const tolerance = 0.01;

const hangingMark = /[、。，．､｡]$/;

/** At least one line, which is empty in an empty paragraph and behind a break at the paragraph's end. */
export function breakLines(atoms: readonly Atom[], room: LineRoom, measure: TextMeasurer): BrokenLine[] {
  const lines: BrokenLine[] = [];
  const left = [...atoms];
  let at = 0;
  let goesOn = true;
  while (goesOn) {
    const start = lines.length ? room.others : room.first;
    const line = fillLine(left, at, start, room, measure);
    lines.push({ atoms: line.placed, isLast: line.isLast });
    at = line.next;
    if (line.tail) left[at] = line.tail;
    goesOn = at < left.length || line.placed.at(-1)?.atom.kind === 'break';
  }
  return lines;
}

interface Filled {
  readonly placed: readonly PlacedAtom[];
  readonly isLast: boolean;
  /** The atom with which the next line begins. */
  readonly next: number;
  /** What is left of that atom, where it was cut in two. */
  readonly tail?: Atom;
}

function fillLine(
  atoms: readonly Atom[],
  from: number,
  start: number,
  room: LineRoom,
  measure: TextMeasurer,
): Filled {
  const placed: PlacedAtom[] = [];
  let x = start;
  let breakable = 0;
  const put = (atom: Atom, width: number) => {
    placed.push({ atom, x, width });
    x += width;
    if (atom.breaksAfter) breakable = placed.length;
  };
  for (let at = from; at < atoms.length; at++) {
    const atom = atoms[at]!;
    if (atom.kind === 'break') {
      put(atom, 0);
      return { placed, isLast: true, next: at + 1 };
    }
    if (atom.kind === 'tab') {
      const field = (wholeNumberOnly: boolean) =>
        fieldWidth(atoms, at + 1, wholeNumberOnly, ({ span }, shown) => widthOf(shown, span, measure));
      const width = tabWidth(x, room.tabs, field);
      if (x + width > room.end + tolerance && placed.length) return { placed, isLast: false, next: at };
      put(atom, width);
      continue;
    }
    if (atom.kind === 'blank' || fits(atom, x, room, measure)) {
      put(atom, atom.width);
      continue;
    }
    if (breakable && !room.breaksWords) {
      return { placed: placed.slice(0, breakable), isLast: false, next: from + breakable };
    }
    return cutWord(atoms, at, { placed, x, isFirst: placed.length === 0 }, room, measure);
  }
  return { placed, isLast: true, next: atoms.length };
}

function fits({ shown, width, span }: Atom, x: number, room: LineRoom, measure: TextMeasurer): boolean {
  if (x + width <= room.end + tolerance) return true;
  if (!room.hangs || !hangingMark.test(shown)) return false;
  return x + widthOf(shown.slice(0, -1), span, measure) <= room.end + tolerance;
}

/** A word that is longer than a line goes on in the next one; a line holds at least one character. */
function cutWord(
  atoms: readonly Atom[],
  at: number,
  line: { readonly placed: PlacedAtom[]; readonly x: number; readonly isFirst: boolean },
  room: LineRoom,
  measure: TextMeasurer,
): Filled {
  const atom = atoms[at]!;
  const { span, start, end, shown } = atom;
  const { placed, x, isFirst } = line;
  // Only text that is shown as it is stored can be cut; its offsets are the same in both.
  const isWhole = shown.length !== end - start || span.shownAs?.kind === 'equation';
  const { taken, width } = isWhole
    ? { taken: isFirst ? shown.length : 0, width: atom.width }
    : fittingPart(atom, room.end + tolerance - x, isFirst, measure);
  if (taken === 0) return { placed, isLast: false, next: at };
  if (taken === shown.length) {
    placed.push({ atom, x, width: atom.width });
    return { placed, isLast: at + 1 === atoms.length, next: at + 1 };
  }
  const head = { ...atom, end: start + taken, shown: shown.slice(0, taken), width };
  const left = shown.slice(taken);
  const leftWidth = isSimpleScript(shown) ? atom.width - width : widthOf(left, span, measure);
  const tail = { ...atom, start: start + taken, shown: left, width: leftWidth };
  placed.push({ atom: head, x, width });
  return { placed, isLast: false, next: at, tail };
}

/** How much of the word stands in `space`, which is at least one character where it `mustTake`. */
function fittingPart(
  { shown, span }: Atom,
  space: number,
  mustTake: boolean,
  measure: TextMeasurer,
): { readonly taken: number; readonly width: number } {
  // Letters that don't join are as wide together as one by one, which keeps very long words quick.
  const isSum = isSimpleScript(shown);
  let taken = 0;
  let width = 0;
  for (const character of graphemeSegments(shown)) {
    const longer = isSum
      ? width + widthOf(character, span, measure)
      : widthOf(shown.slice(0, taken + character.length), span, measure);
    if (longer > space && (taken > 0 || !mustTake)) break;
    taken += character.length;
    width = longer;
  }
  return { taken, width };
}
