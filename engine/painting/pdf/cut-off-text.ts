// Text that a worksheet's cell cuts off: a canvas writes only the letters that are seen. The others are painted
// without the clip between two tiny squares, and made invisible in the written page: there they can be found and copied.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import { isSurelyWithin, isWithin } from '#painting/scene/text-extent.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { drawGlyphs, type GlyphRun, glyphRun, setRunFont, widthAtMost } from '#painting/text/glyph-run.ts';
import type { Box, Primitive } from '#types/scene.ts';
import { fromLatin1, indexOfBytes } from './pdf-syntax.ts';

/** Neighboring letters that the canvas leaves out, and whether seen ones of their text follow or came before. */
interface CutPiece {
  readonly text: string;
  readonly x: number;
  readonly side: 'before' | 'after';
}

/** How far letters reach from their baseline. */
interface Ink {
  readonly above: number;
  readonly below: number;
}

const cellAddress = /^[A-Z]{1,3}\d+$/;

/** Another size than that of the squares where tags begin. */
const markerSize = 0.0177;
const marker = fromLatin1('\n0 0 .0177 .0177 re\nf');

/** Paints what the canvas leaves out of the cells' texts of one page, for `withInvisibleText`. */
export class CutOffText {
  readonly #context: PaintContext;
  #item: Primitive | undefined;
  #run: GlyphRun | undefined;
  #pieces: readonly CutPiece[] = [];
  /** Of letters by their font: rows at the edge of a page are full of the same ones. */
  readonly #inks = new Map<string, Ink>();

  constructor(context: PaintContext) {
    this.#context = context;
  }

  /**
   * Paints what is left out on one side of what is seen: readers take words in the order of their painting. Answers
   * whether there was any; only then `unclip` is called.
   */
  paint(item: Primitive, side: CutPiece['side'], unclip: () => void): boolean {
    if (item !== this.#item) this.#look(item);
    const pieces = this.#pieces.filter(piece => piece.side === side);
    const run = this.#run;
    if (!run || pieces.length === 0) return false;
    unclip();
    const context = this.#context;
    context.save();
    setRunFont(context, run.font, run.direction);
    context.fillStyle = '#000000';
    context.fillRect(0, 0, markerSize, markerSize);
    const { y, stretch } = run;
    for (const { text, x } of pieces) drawGlyphs(context, { text, x, y, stretch, glyphs: undefined });
    context.fillRect(0, 0, markerSize, markerSize);
    context.restore();
    return true;
  }

  #look(item: Primitive): void {
    this.#item = item;
    this.#pieces = [];
    if (item.kind !== 'text' || !item.clip || item.transform || item.rasterGroup) return;
    if (!cellAddress.test(item.source?.address ?? '') || isSurelyWithin(item, item.clip)) return;
    if (isWithin(item, widthAtMost(this.#context, item), item.clip)) return;
    this.#run = glyphRun(this.#context, item);
    this.#pieces = cutPieces(this.#context, this.#run, item.clip, letters => this.#ink(letters));
  }

  #ink(letters: string): Ink {
    const key = `${this.#context.font} ${letters}`;
    let ink = this.#inks.get(key);
    if (!ink) {
      const measured = this.#context.measureText(letters);
      ink = { above: measured.actualBoundingBoxAscent, below: measured.actualBoundingBoxDescent };
      this.#inks.set(key, ink);
    }
    return ink;
  }
}

/** The letters whose ink lies outside the clip, and the blanks that begin there. Joined scripts are never divided. */
function cutPieces(
  context: PaintContext,
  run: GlyphRun,
  clip: Box,
  inkOf: (letters: string) => Ink,
): readonly CutPiece[] {
  const { text, x: start, y, stretch, direction } = run;
  const [right, bottom] = [clip.x + clip.width, clip.y + clip.height];
  // No cell cuts off a whole line at its side: such a text belongs to a cell of another page.
  if (start >= right || start + run.width <= clip.x) return [];
  const isWithinHeight = y - run.ascent >= clip.y && y + run.descent <= bottom;
  const isWithinWidth = start >= clip.x && start + run.width <= right;
  if (isWithinHeight && isWithinWidth) return [];
  const isInHeight = (letters: string): boolean => {
    if (letters.trim() === '') return y >= clip.y && y < bottom;
    if (isWithinHeight) return true;
    const { above, below } = inkOf(letters);
    return y - above < bottom && y + below > clip.y;
  };
  const isSeen = (letters: string, x: number, end: number): boolean => {
    const isInWidth = letters.trim() === '' ? x >= clip.x && x < right : x < right && end > clip.x;
    return isInWidth && isInHeight(letters);
  };
  if (direction === 'rtl' || !isSimpleScript(text)) {
    return isSeen(text, start, start + run.width) ? [] : [{ text, x: start, side: 'after' }];
  }
  const letters = graphemeSegments(text);
  if (isWithinWidth && letters.every(isInHeight)) return [];
  const places = new Map([[0, start]]);
  const placeOf = (index: number) => {
    let place = places.get(index);
    if (place === undefined) {
      place = start + context.measureText(letters.slice(0, index).join('')).width * stretch;
      places.set(index, place);
    }
    return place;
  };
  // A cell may hold a whole book: only the letters about the clip are looked at one by one.
  const first = start >= clip.x ? 0 : Math.max(0, firstBeyond(clip.x, letters.length, placeOf) - 1);
  const last = start + run.width <= right ? letters.length : firstBeyond(right, letters.length, placeOf);
  const pieces: CutPiece[] = [];
  let begin = 0;
  const cut = (end: number, side: CutPiece['side']) => {
    if (end > begin) pieces.push({ text: letters.slice(begin, end).join(''), x: placeOf(begin), side });
  };
  for (let index = first, x = placeOf(first); index < last; index++) {
    const end = placeOf(index + 1);
    if (isSeen(letters[index]!, x, end)) {
      cut(index, begin === 0 ? 'before' : 'after');
      begin = index + 1;
    }
    x = end;
  }
  cut(letters.length, 'after');
  return pieces;
}

/** The first of `count` letters that begins at or behind `edge`. */
function firstBeyond(edge: number, count: number, placeOf: (index: number) => number): number {
  let [low, high] = [0, count];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (placeOf(middle) < edge) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** A page's content in which the text between two squares is there without being seen. */
export function withInvisibleText(content: Uint8Array): Uint8Array {
  const pieces = split(content, marker);
  return joinArrays(pieces.map((piece, index) => (index % 2 === 1 ? invisible(piece) : piece)));
}

/** Each text object for itself, since the states around them may end in between. */
function invisible(content: Uint8Array): Uint8Array {
  const [before, ...texts] = split(content, fromLatin1('\nBT\n'));
  const hidden = texts.flatMap(text => {
    const [shown, ...after] = split(text, fromLatin1('\nET'));
    return [fromLatin1('\nBT\n3 Tr\n'), shown!, ...after.flatMap(rest => [fromLatin1('\n0 Tr\nET'), rest])];
  });
  return joinArrays([before!, ...hidden]);
}

function split(bytes: Uint8Array, between: Uint8Array): Uint8Array[] {
  const pieces: Uint8Array[] = [];
  let from = 0;
  for (let at = indexOfBytes(bytes, between); at >= 0; at = indexOfBytes(bytes, between, from)) {
    pieces.push(bytes.subarray(from, at));
    from = at + between.length;
  }
  return [...pieces, bytes.subarray(from)];
}
