// All that was said about a document and changed in it, as a list on pages of its own.
import { type WrappedLine, wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Primitive, Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface ListedMarkup {
  /** Such as "Page 3: Deleted, Ann Berg". */
  readonly title: string;
  readonly text: string;
}

/**
 * In points, on all four sides.
 */
const margin = 72;
const space = 8;
const plain: SceneFont = {
  family: 'Calibri',
  fallbackFamilies: ['Carlito', 'sans-serif'],
  size: 11,
  color: '#000000',
};

export function markupListPages(
  entries: readonly ListedMarkup[],
  { width, height }: { readonly width: number; readonly height: number },
  measure: TextMeasurer,
): readonly Scene[] {
  // The width that lines are wrapped to, between the side margins.
  const room = width - 2 * margin;
  const pages: Primitive[][] = [[]];
  let y = margin;
  // Puts one line at y and moves y below it. Both y and the last page are shared by all entries,
  // so lines must come in reading order.
  const put = ({ pieces, ascent, descent }: WrappedLine) => {
    // On a page 800 high, a line that would end below 728 begins the next page.
    if (y + ascent + descent > height - margin) {
      pages.push([]);
      y = margin;
    }
    for (const { text, font, x } of pieces)
      pages.at(-1)!.push({ kind: 'text', x: margin + x, y: y + ascent, text, font });
    y += ascent + descent;
  };
  for (const { title, text } of entries) {
    const font = { ...plain, bold: true };
    // The text keeps its own line breaks. An empty line is wrapped as a space, so that it still
    // has a font and takes up height.
    for (const line of [
      ...wrapRuns([{ text: title, font }], room, { first: 0, others: 0, tab: x => x + 36 }, measure),
      ...text
        .split('\n')
        .flatMap(each =>
          wrapRuns(
            [{ text: each || ' ', font: plain }],
            room,
            { first: 0, others: 0, tab: x => x + 36 },
            measure,
          ),
        ),
    ])
      put(line);
    y += space;
  }
  // Without entries this is still one page, an empty one.
  return pages.map(primitives => ({ width, height, units: 'pt', diagnostics: [], primitives }));
}
