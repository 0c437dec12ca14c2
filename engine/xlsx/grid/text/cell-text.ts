// The text of one cell where it is painted: aligned, wrapped, fitted, turned, or running over its neighbors.
import { type PlacedPiece, type TextPiece, type WrappedLine, wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Box, Primitive, TextPrimitive } from '#types/scene.ts';
import { expandFill, fitCellText } from '#xlsx/display/fit-to-column.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import { type CellContent, cellContent } from './cell-content.ts';
import { centeredSpanEnd, findOverflowBoundary } from './overflow.ts';
import { blockOf, placeBlock, type Side, type TextBlock } from './text-block.ts';
import { runsRightToLeft, sideOf } from './text-side.ts';
import { piecesWidth, textWidth } from './text-width.ts';
import { stackedLines, turnedBlock } from './turned-text.ts';

/** Pixels between a cell's edge and its text. */
const textPadding = 2;
/** Pixels for each step of an indent. */
export const indentStep = 9;

/**
 * What a cell contributes to the scene. `from` and `to` are inclusive column numbers and both
 * equal the cell's own column unless the text runs over neighbors or is centered over a span.
 */
export interface PlacedText {
  readonly primitives: readonly Primitive[];
  /** The columns that the text covers. */
  readonly from: number;
  readonly to: number;
}

/** `box` is the cell's, or that of its merged range; the text of a merged range stays inside it. */
export function cellText(
  look: GridLook,
  cell: Cell,
  style: CellStyle,
  box: Box,
  merged: boolean,
): PlacedText | undefined {
  const content = cellContent(look, cell, style);
  // A box without extent, such as one of a column with no width, ends here, so the layout below
  // can count on a positive width and height.
  if (!content || box.width <= 0 || box.height <= 0) return undefined;
  const layout = new CellTextLayout(look, cell, style, box, content);
  const isTurned = style.textRotation === 'stacked' || style.textRotation !== 0;
  // Rotation goes before wrapping, and wrapping before a single line. `merged` matters to the
  // single line alone, since that is the case in which text could spill over neighboring cells.
  const placed = isTurned ? layout.turned() : layout.wraps ? layout.wrapped() : layout.oneLine(merged);
  return look.wholeUnits ? placed : named(placed, look, cell);
}

/** On paper, texts tell their cells, for people who have a PDF read aloud. */
function named(placed: PlacedText, { sheet }: GridLook, { row, column }: Cell): PlacedText {
  const source = { part: sheet.part, address: cellAddress(row, column) };
  return { ...placed, primitives: placed.primitives.map(primitive => ({ ...primitive, source })) };
}

/**
 * Lays out one cell's text. `#left` and `#right` bound the text after padding and indent, while
 * `#box` keeps the cell's full extent for clipping. The constructor settles both, and the methods
 * only read them.
 */
class CellTextLayout {
  readonly #look: GridLook;
  readonly #cell: Cell;
  readonly #style: CellStyle;
  readonly #box: Box;
  readonly #content: CellContent;
  readonly #side: Side;
  readonly #left: number;
  readonly #right: number;

  constructor(look: GridLook, cell: Cell, style: CellStyle, box: Box, content: CellContent) {
    this.#look = look;
    this.#cell = cell;
    this.#style = style;
    this.#box = box;
    this.#content = content;
    this.#side = sideOf(look, style, content);
    const { scale, hairline } = look;
    const indent = style.indent * indentStep * scale;
    const padding = textPadding * scale;
    // The indent narrows the side that the text leans on, and centered text has none. At scale 1
    // with a hairline of 1, a box at 100 that is 64 wide with indent 2 gives 120 to 161 for left
    // text and 102 to 143 for right text: 41 pixels of room either way.
    this.#left = box.x + padding + (this.#side === 'right' || this.#side === 'center' ? 0 : indent);
    this.#right = box.x + box.width - hairline - padding - (this.#side === 'right' ? indent : 0);
  }

  /**
   * Numbers, truth values and errors never wrap, whatever the style says. Justified or distributed
   * text wraps even without the wrap flag, so `oneLine` never meets a side that spreads its words.
   */
  get wraps(): boolean {
    const { wrap, horizontal, vertical } = this.#style;
    const spreads = (alignment: string) => alignment === 'justify' || alignment === 'distributed';
    return this.#content.kind === 'text' && (wrap || spreads(horizontal) || spreads(vertical));
  }

  wrapped(): PlacedText {
    // A text that is centered over several cells has the room of all of them.
    const beside =
      this.#style.horizontal === 'centerContinuous' ? this.#spanEnd() - this.#box.x - this.#box.width : 0;
    // An indent or padding can use up a narrow cell, so at least one pixel is kept as the width to
    // wrap to.
    const width = Math.max(this.#right + beside - this.#left, 1);
    return this.#inCell(blockOf(this.#wrappedLines(width)));
  }

  turned(): PlacedText {
    const { measure, scale } = this.#look;
    const { textRotation, vertical } = this.#style;
    const box = this.#innerBox();
    if (textRotation === 'stacked') {
      const block = blockOf(stackedLines(this.#content.pieces, measure));
      // Stacked text without an alignment of its own stands in the middle; the side that `sideOf`
      // found counts only for an explicit alignment.
      const side = this.#style.horizontal === 'general' ? 'center' : this.#side;
      const top = topOf(vertical, box, block);
      const place = { left: box.x, right: box.x + box.width, top, side, wholeUnits: this.#look.wholeUnits };
      return this.#clipped(placeBlock(block, place, measure), block.height > box.height);
    }
    // At 90 degrees either way the lines run along the cell's height, so that height is the width
    // to wrap to. At other angles the text stays one line even where the style wraps.
    const upright = Math.abs(textRotation) === 90;
    const lines =
      this.wraps && upright ? this.#wrappedLines(box.height) : [this.#singleLine(this.#content.pieces)];
    const block = blockOf(lines);
    const side = this.#style.horizontal === 'general' ? (upright ? 'right' : 'left') : this.#side;
    const placed = turnedBlock(block, box, -textRotation, side, vertical, measure);
    // Slanted text leans over its neighbors, as headings of narrow columns do.
    if (!upright) return this.#alone(placed);
    // Width and height change places because the block is turned. One scaled pixel of tolerance
    // keeps rounding from clipping: at scale 1, a block 40.8 wide in a cell 40 high stays
    // unclipped.
    return this.#clipped(placed, block.width > box.height + scale || block.height > box.width + scale);
  }

  oneLine(merged: boolean): PlacedText {
    const { pieces, kind } = this.#content;
    const { measure } = this.#look;
    const { horizontal, shrinkToFit } = this.#style;
    const room = this.#right - this.#left;
    const width = piecesWidth(measure, pieces);
    // The order of these cases matters. Filling comes before the test for fitting, because a text
    // that fits is just the one to repeat. Shrinking comes before merged ranges, so that they can
    // shrink too, and what remains may run over its neighbors. With a room of 60, a text 100 wide
    // shrinks to 0.6 of its font size.
    if (kind !== 'text') return this.#fitted(room);
    if (horizontal === 'fill') return this.#repeated(width, room);
    const line = this.#singleLine(pieces);
    if (width <= room) return this.#inCell(blockOf([line]));
    if (shrinkToFit) return this.#inCell(blockOf([this.#singleLine(shrunk(pieces, room / width))]));
    if (merged) return this.#inCell(blockOf([line]), true);
    return this.#overflowing(blockOf([line]), width);
  }

  /** Numbers, truth values and errors stay inside their cell. */
  #fitted(room: number): PlacedText {
    const {
      measure,
      text: { locale },
      scale,
    } = this.#look;
    const { text, pieces } = this.#content;
    // Content that isn't text comes from `plainContent`, which makes exactly one piece, so the
    // first piece carries the whole text and its font.
    const { font } = pieces[0];
    const widthOf = (part: string) => textWidth(measure, part, font);
    // Widths rounded at another zoom must not turn a number into "###".
    const width = room + 1.5 * scale;
    const filled = expandFill(text, width, widthOf);
    if (filled) {
      // A format that fills the cell splits its text in two: the lead goes to the left edge and
      // the tail to the right one, whatever side the cell has.
      const lead = this.#inCell(blockOf([this.#singleLine([{ text: filled.lead, font }])]), false, 'left');
      if (!filled.tail) return lead;
      const tail = this.#inCell(blockOf([this.#singleLine([{ text: filled.tail, font }])]), false, 'right');
      return { ...lead, primitives: [...lead.primitives, ...tail.primitives] };
    }
    if (this.#style.shrinkToFit && widthOf(text) > width) {
      // The share comes from the exact room, not from the widened `width`, so the shrunk number
      // fits without using up the tolerance.
      const line = this.#singleLine(shrunk(pieces, room / widthOf(text)));
      return this.#inCell(blockOf([line]));
    }
    // The style to show may differ from the one that the cell stores, and the fitting has to see
    // the one that is shown.
    const shown = this.#style === this.#cell.style ? this.#cell : { ...this.#cell, style: this.#style };
    const fitIn = (most: number) => fitCellText(shown, text, most, widthOf, locale);
    const narrow = fitIn(width);
    // Rather as far as the lines around the cell than 1E+05, on paper as on the screen.
    const isRough = narrow.includes('E') && !text.includes('E');
    // When fitting brought in an exponent that the text didn't have, it is tried once more with
    // one padding added. At scale 1 a room of 50 is first tried as 51.5, then as 53.5.
    const fitted = isRough ? fitIn(width + textPadding * scale) : narrow;
    return this.#inCell(blockOf([this.#singleLine([{ ...pieces[0], text: fitted }])]));
  }

  #repeated(width: number, room: number): PlacedText {
    // Whole copies only, and at least one: a text 30 wide in a room of 100 stands there three
    // times and leaves 10 empty. A width of zero would otherwise divide by zero.
    const count = width > 0 ? Math.max(Math.floor(room / width), 1) : 1;
    const pieces = Array.from({ length: count }, () => this.#content.pieces).flat();
    return this.#inCell(blockOf([this.#singleLine(pieces)]), width > room, 'left');
  }

  #overflowing(block: TextBlock, width: number): PlacedText {
    const { row, column } = this.#cell;
    const { columns } = this.#look.geometry;
    if (this.#style.horizontal === 'centerContinuous') return this.#centeredOverSpan(block, width);
    const missing = width - (this.#right - this.#left);
    const reach = (needed: number, step: 1 | -1) =>
      findOverflowBoundary(this.#look, row, column, needed, step);
    // Centered text asks each side for half of what is missing: 100 wide in a room of 60, it needs
    // 20 to the left and 20 to the right. Left and right text ask for all 40 on their one open
    // side.
    const share = this.#side === 'center' ? missing / 2 : missing;
    const from = this.#side === 'left' ? column : reach(share, -1);
    const to = this.#side === 'right' ? column : reach(share, 1);
    const [left, right] = [columns.start(from), columns.start(to + 1) - this.#look.hairline];
    // This must agree with `startOf` in the block's placing, which works from the same two edges;
    // otherwise the test for cutting would judge another position than the painted one.
    const start =
      this.#side === 'right'
        ? this.#right - width
        : this.#side === 'center'
          ? (this.#left + this.#right - width) / 2
          : this.#left;
    // Neighbors that aren't free may give less than was asked for. Then the text is clipped at the
    // last column it reached. `#inCell` reports the cell's own column, so `from` and `to` are set
    // anew here.
    const isCut = start < left || start + width > right;
    return { ...this.#inCell(block, isCut, this.#side, left, right), from, to };
  }

  /** Also where the text fits its own cell: the span's middle is what counts. */
  #centeredOverSpan(block: TextBlock, width: number): PlacedText {
    const { row, column } = this.#cell;
    const [left, right] = [this.#box.x, this.#spanEnd()];
    const placed = this.#place(block, left, right, 'center');
    const isCut = width > right - left || block.height > this.#box.height;
    const to = centeredSpanEnd(this.#look, row, column);
    return { primitives: this.#clip(placed, isCut, left, right), from: column, to };
  }

  /**
   * The x at which the column after the span begins, so the span's last grid line still lies
   * before it.
   */
  #spanEnd(): number {
    const { row, column } = this.#cell;
    return this.#look.geometry.columns.start(centeredSpanEnd(this.#look, row, column) + 1);
  }

  #inCell(
    block: TextBlock,
    isCut = false,
    side: Side = this.#side,
    left = this.#box.x,
    right = this.#box.x + this.#box.width - this.#look.hairline,
  ): PlacedText {
    // Text centered over several cells leaves here for the whole span, which covers wrapped lines,
    // numbers and short texts alike. A text that is already marked as cut, as in a merged range,
    // stays in its own box.
    if (this.#style.horizontal === 'centerContinuous' && left === this.#box.x && !isCut) {
      return this.#centeredOverSpan(block, block.width);
    }
    const placed = this.#place(block, this.#left, this.#right, side);
    // The text is placed between the padded edges, but clipped at the outer ones, so it may run
    // into the padding before anything is lost. A block higher than the cell is clipped as well.
    const [from, to] = this.#seen(block.width, side, left, right);
    return this.#alone(this.#clip(placed, isCut || block.height > this.#box.height, from, to));
  }

  /** Columns are a little narrower on paper: what a screen shows whole may reach up to the text of the next cell there. */
  #seen(width: number, side: Side, left: number, right: number): readonly [from: number, to: number] {
    const { scale, hairline, wholeUnits } = this.#look;
    if (wholeUnits) return [left, right];
    const missing = this.#right - this.#left - width;
    const start = this.#left + (side === 'left' ? 0 : side === 'right' ? missing : missing / 2);
    const end = start + width;
    const padding = textPadding * scale;
    // On paper, an overshoot of up to one padding widens the clip instead of cutting the text. At
    // scale 1 with a hairline of 1, a right edge at 163 admits an end at 165.5, since the limit is
    // 166; an end at 167 leaves the clip at 163.
    const isWhole = start >= left - padding && end <= right + hairline + padding;
    return isWhole ? [Math.min(left, start), Math.max(right, end)] : [left, right];
  }

  #place(block: TextBlock, left: number, right: number, side: Side): TextPrimitive[] {
    const { measure, wholeUnits } = this.#look;
    const { vertical } = this.#style;
    const room = this.#innerBox();
    const top = topOf(vertical, room, block);
    const missing = room.height - block.height;
    const isSpread = (vertical === 'justify' || vertical === 'distributed') && block.lines.length > 1;
    // Lines spread over the height share what is left: three lines of 60 in a room of 100 get gaps
    // of 20. A single line has no gap to widen, and a block that is too high keeps its lines close
    // together.
    const gap = isSpread && missing > 0 ? missing / (block.lines.length - 1) : 0;
    const isRightToLeft = runsRightToLeft(this.#content.text, this.#style);
    // A sheet from right to left is laid out mirrored, so there it is the text from left to right
    // whose pieces change their order, while text from right to left keeps it.
    const reversed = isRightToLeft !== this.#look.sheet.view.rightToLeft;
    const placed = placeBlock(block, { left, right, top, side, wholeUnits, gap, reversed }, measure);
    return isRightToLeft ? placed.map(text => ({ ...text, direction: 'rtl' })) : placed;
  }

  #clipped(placed: readonly TextPrimitive[], isCut: boolean): PlacedText {
    const { x, width } = this.#box;
    return this.#alone(this.#clip(placed, isCut, x, x + width - this.#look.hairline));
  }

  #clip(
    placed: readonly TextPrimitive[],
    isCut: boolean,
    left: number,
    right: number,
  ): readonly TextPrimitive[] {
    if (!isCut) return placed;
    const { y, height } = this.#box;
    // The height is the cell's own even where `left` and `right` reach over neighbors: text may
    // run sideways but not into other rows.
    const clip = { x: left, y, width: right - left, height: height - this.#look.hairline };
    return placed.map(text => ({ ...text, clip }));
  }

  #alone(primitives: readonly Primitive[]): PlacedText {
    return { primitives, from: this.#cell.column, to: this.#cell.column };
  }

  /** The cell without its right and lower grid line. */
  #innerBox(): Box {
    const { x, y, width, height } = this.#box;
    const { hairline } = this.#look;
    return { x, y, width: width - hairline, height: height - hairline };
  }

  #wrappedLines(width: number): WrappedLine[] {
    // Both "\r\n" and a lone "\r" become one "\n", so that a pair doesn't count as two breaks.
    const runs = this.#content.pieces.map(piece => ({ ...piece, text: piece.text.replace(/\r\n?/g, '\n') }));
    // A tab moves on by a fixed distance from where it stands, not to the next of a row of stops.
    const tab = (x: number) => x + 8 * this.#look.scale;
    return wrapRuns(runs, width, { first: 0, others: 0, tab }, this.#look.measure);
  }

  #singleLine(pieces: readonly TextPiece[]): WrappedLine {
    const { measure } = this.#look;
    let x = 0;
    let [ascent, descent] = [0, 0];
    const placed: PlacedPiece[] = pieces.map(piece => {
      // Breaks vanish without a space in their place: "a", a break and "b" become "ab".
      const text = piece.text.replace(/[\r\n]+/g, '');
      const width = textWidth(measure, text, piece.font);
      const metrics = measure.fontTableMetrics?.(piece.font) ?? measure.fontMetrics(piece.font);
      // The highest ascent and the deepest descent of all pieces shape the line, so mixed fonts
      // share one baseline. Without metrics, a font of size 10 counts 8 above and 2 below.
      ascent = Math.max(ascent, metrics?.ascent ?? 0.8 * piece.font.size);
      descent = Math.max(descent, metrics?.descent ?? 0.2 * piece.font.size);
      const at = x;
      x += width;
      return { ...piece, text, x: at, width };
    });
    // As its own last line, it isn't stretched by `spread`, though `spreadAll` still stretches it.
    return { pieces: placed, width: x, ascent, descent, isLast: true };
  }
}

/** What doesn't fit shows its beginning, but for text at the bottom, which shows its end. */
function topOf(
  vertical: CellStyle['vertical'],
  { y, height }: Box,
  { height: text, lines }: TextBlock,
): number {
  if (vertical === 'bottom') return y + height - text;
  // A distributed text of one line has nothing to spread and is centered; with more lines it
  // starts at the top, and `#place` adds the gaps.
  const isCentered = vertical === 'center' || (vertical === 'distributed' && lines.length === 1);
  return isCentered ? y + (height - text) / 2 : y;
}

function shrunk(pieces: readonly TextPiece[], share: number): TextPiece[] {
  // `sceneFont` hands out the same record to many cells, so the font is copied; a new size written
  // into it would change their texts too. Widths have to be measured again afterwards, as
  // `#singleLine` does.
  return pieces.map(piece => ({ ...piece, font: { ...piece.font, size: piece.font.size * share } }));
}
