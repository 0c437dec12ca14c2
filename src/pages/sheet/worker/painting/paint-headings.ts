// The letters of columns and the numbers of rows around the cells. Those of selected cells are set off.
import { type GridSelection, hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { Axis, PaneSpan } from '#pages/sheet/worker/window/axis.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box } from '#types/scene.ts';
import { columnName } from '#xlsx/model/address.ts';
import type { MarkColors } from './mark-colors.ts';

/** How a heading's line is selected: not at all, in some cells, or whole. */
type Chosen = 'no' | 'partly' | 'whole';

/**
 * Fills both strips first, then has the painter draw the lines that are in view, then covers the
 * corner again and draws the thin lines towards the cells. Later steps lie on top of earlier ones,
 * so their order matters.
 */
export function paintHeadings(
  context: PaintContext,
  window: GridWindow,
  { ranges }: GridSelection,
  colors: MarkColors,
): void {
  const { headings, place, look } = window;
  const { width, height } = headings;
  const margin = place.margin ?? { width: 0, height: 0 };
  context.font = fontCss({ family: 'Carlito', size: 14 * place.scale, color: colors.headingText });
  context.textAlign = 'center';
  context.textBaseline = 'alphabetic';
  context.letterSpacing = '0px';
  // Boxes are worked out as if the sheet ran from left to right; mirroring happens only here, just
  // before the fill.
  const fill = (color: string, box: Box) => {
    const { x, y, width: w, height: h } = window.mirrorBox(box);
    context.fillStyle = color;
    context.fillRect(x, y, w, h);
  };
  fill(colors.heading, { x: 0, y: 0, width: place.width, height });
  fill(colors.heading, { x: 0, y: 0, width, height: place.height });
  // One whole range among those touching the line is enough for 'whole'. With all of column B
  // selected, its own heading is whole, while the headings of rows are only partly chosen.
  const chosenColumn = (line: number): Chosen => {
    const touched = ranges.filter(range => range.left <= line && line <= range.right);
    return touched.length === 0 ? 'no' : touched.some(hasWholeColumns) ? 'whole' : 'partly';
  };
  const chosenRow = (line: number): Chosen => {
    const touched = ranges.filter(range => range.top <= line && line <= range.bottom);
    return touched.length === 0 ? 'no' : touched.some(hasWholeRows) ? 'whole' : 'partly';
  };
  const painter = new HeadingPainter(context, window, colors);
  for (const span of window.columns.spans()) painter.columns(span, chosenColumn);
  for (const span of window.rows.spans()) painter.rows(span, chosenRow);
  fill(colors.heading, { x: 0, y: 0, width, height });
  paintCorner(context, window, colors);
  // These lines lie inside the headings' own box, at its inner edge, and so take no room from the
  // cells.
  const line = look.hairline;
  fill(colors.headingLine, {
    x: margin.width,
    y: height - line,
    width: place.width - margin.width,
    height: line,
  });
  fill(colors.headingLine, { x: width - line, y: margin.height, width: line, height: place.height });
  context.textAlign = 'left';
}

/** A click there selects the whole sheet. */
function paintCorner(context: PaintContext, window: GridWindow, colors: MarkColors): void {
  const { headings, place } = window;
  const size = 9 * place.scale;
  const bottom = headings.height - 4 * place.scale;
  // The triangle is moved when mirrored, but not flipped: its inner edge is then its left one, so
  // its size is added to get back to the right angle at the right.
  const right = window.mirrored
    ? window.mirror(headings.width - 4 * place.scale) + size
    : headings.width - 4 * place.scale;
  context.fillStyle = colors.headingLine;
  context.beginPath();
  context.moveTo(right, bottom - size);
  context.lineTo(right, bottom);
  context.lineTo(right - size, bottom);
  context.fill();
}

/**
 * Columns and rows share one way of painting. They differ in the axis, in how a line is named and
 * in the function that turns a distance along the axis into a box.
 */
class HeadingPainter {
  readonly #context: PaintContext;
  readonly #window: GridWindow;
  readonly #colors: MarkColors;
  readonly #margin: { readonly width: number; readonly height: number };

  constructor(context: PaintContext, window: GridWindow, colors: MarkColors) {
    this.#context = context;
    this.#window = window;
    this.#colors = colors;
    this.#margin = window.place.margin ?? { width: 0, height: 0 };
  }

  columns(span: PaneSpan, chosen: (line: number) => Chosen): void {
    const { columns, headings } = this.#window;
    const { height: y } = this.#margin;
    // `from` is counted from where the cells begin. Across the axis the box is the same for each
    // line: the heading's strip without the margin.
    this.#paint(span, columns, chosen, columnName, (from, size) => ({
      x: headings.width + from,
      y,
      width: size,
      height: headings.height - y,
    }));
  }

  rows(span: PaneSpan, chosen: (line: number) => Chosen): void {
    const { rows, headings } = this.#window;
    const { width: x } = this.#margin;
    this.#paint(span, rows, chosen, String, (from, size) => ({
      x,
      y: headings.height + from,
      width: headings.width - x,
      height: size,
    }));
  }

  #paint(
    span: PaneSpan,
    { lines }: Axis,
    chosenBy: (line: number) => Chosen,
    nameOf: (line: number) => string,
    placeAt: (from: number, size: number) => Box,
  ): void {
    const context = this.#context;
    const colors = this.#colors;
    const { place, look, columns, mirrored } = this.#window;
    // Told by identity: `columns` hands over the window's own axis, so its `lines` are the same
    // object.
    const isColumn = lines === columns.lines;
    const boxAt = (from: number, size: number) => this.#window.mirrorBox(placeAt(from, size));
    // A line that is scrolled halfway out would otherwise be painted over the neighboring span,
    // such as the frozen one.
    const clip = boxAt(span.at, span.size);
    context.save();
    context.beginPath();
    context.rect(clip.x, clip.y, clip.width, clip.height);
    context.clip();
    // Hidden lines are stepped over. `nextVisible` gives back its argument if that line is
    // visible, which the test for the thicker edge relies on too.
    for (let line = lines.nextVisible(span.first); line <= span.last; line = lines.nextVisible(line + 1)) {
      const size = lines.size(line);
      // From the sheet to the window: a line that starts at 500, in a span with offset 480 placed
      // at 100, lands at 120.
      const { x, y, width, height } = boxAt(lines.start(line) - span.offset + span.at, size);
      const chosen = chosenBy(line);
      if (chosen !== 'no') {
        context.fillStyle = chosen === 'whole' ? colors.accent : colors.chosenHeading;
        context.fillRect(x, y, width, height);
      }
      // Where lines are hidden, the edge is thicker.
      const edge = look.hairline * (lines.nextVisible(line + 1) > line + 1 && line < lines.last ? 2 : 1);
      context.fillStyle = edge > look.hairline ? colors.headingText : colors.headingLine;
      // The edge belongs to the side where the next column follows, which is the left one when
      // mirrored.
      if (isColumn) context.fillRect(mirrored ? x : x + width - edge, y, edge, height);
      else context.fillRect(x, y + height - edge, width, edge);
      context.fillStyle =
        chosen === 'whole' ? '#FFFFFF' : chosen === 'partly' ? colors.chosenText : colors.headingText;
      // Rows that are too low for their number keep their fill and edge but show no text.
      if (height > 8 * place.scale) {
        context.fillText(nameOf(line), x + width / 2, y + height / 2 + 4.5 * place.scale);
      }
    }
    // Takes back the clip, so that the next span can set its own.
    context.restore();
  }
}
