// Plain text in a column of paper: notes and outlines.
import { wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface ColumnParagraph {
  readonly runs: readonly { readonly text: string; readonly font: SceneFont }[];
  /** Points. */
  readonly indent: number;
  readonly spaceBefore: number;
}

export interface ColumnLine {
  readonly height: number;
  /** From the column's left edge and the line's top. */
  readonly primitives: readonly Primitive[];
}

const lineSpacing = 1.2;
const tabStep = 36;

/** The paragraphs line by line. */
export function columnLines(
  paragraphs: readonly ColumnParagraph[],
  width: number,
  measure: TextMeasurer,
): ColumnLine[] {
  const tab = (x: number) => (Math.floor(x / tabStep + 0.01) + 1) * tabStep;
  return paragraphs.flatMap(({ runs, indent, spaceBefore }) =>
    wrapRuns(runs, width, { first: indent, others: indent, tab }, measure).map((line, index) => {
      const above = index === 0 ? spaceBefore : 0;
      const size = Math.max(...runs.map(run => run.font.size));
      return {
        height: above + size * lineSpacing,
        primitives: line.pieces.map(({ text, font, x, width: layoutWidth }): Primitive => {
          return { kind: 'text', x, y: above + size, text, font, layoutWidth };
        }),
      };
    }),
  );
}

/** The lines page by page; there is one page at least, and the first may have less room than the others. */
export function linesByPage(
  lines: readonly ColumnLine[],
  room: number,
  firstRoom = room,
): readonly (readonly ColumnLine[])[] {
  const pages: ColumnLine[][] = [[]];
  let left = firstRoom;
  for (const line of lines) {
    // A line that is higher than a page stands on one all the same.
    if (line.height > left && left < room) {
      pages.push([]);
      left = room;
    }
    pages.at(-1)!.push(line);
    left -= line.height;
  }
  return pages;
}

/** The lines from a place on the page downwards. */
export function placeLines(lines: readonly ColumnLine[], left: number, top: number): Primitive[] {
  let y = top;
  return lines.flatMap(({ height, primitives }) => {
    const placed = primitives.map(item =>
      item.kind === 'text' ? { ...item, x: item.x + left, y: item.y + y } : item,
    );
    y += height;
    return placed;
  });
}
