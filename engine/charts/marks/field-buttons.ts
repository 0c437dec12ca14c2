// The buttons of a PivotChart: the fields that it shows, around its plot.
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { Box, SceneFont } from '#types/scene.ts';

export type FieldArea = 'filters' | 'values' | 'columns' | 'rows';

/** Names of the fields by their areas in the report. */
export type ChartFields = Readonly<Record<FieldArea, readonly string[]>>;

export interface FieldButton {
  readonly area: FieldArea;
  readonly index: number;
  readonly name: string;
  readonly box: Box;
}

const font: SceneFont = { family: 'Calibri', size: 9, color: '#404040' };
const [height, gap, arrow] = [15, 4, 12];

type WidthOf = (text: string, font: SceneFont) => number;

/** Filters, values and what the legend names above the plot, the names of categories below it. */
export function fieldButtons(
  fields: ChartFields,
  { x, y, ...box }: Box,
  widthOf: WidthOf,
): readonly FieldButton[] {
  // Sets the buttons of several areas in one row. `left` runs on from one area to the next, and
  // starts anew with each call.
  const line = (areas: readonly FieldArea[], top: number) => {
    let left = x + gap;
    return areas.flatMap(area =>
      fields[area].map((name, index): FieldButton => {
        // The name, the arrow and a gap on either side: a text of 30 makes a button of 50, and the
        // next one starts 54 further on.
        const width = widthOf(name, font) + arrow + 2 * gap;
        const button = { area, index, name, box: { x: left, y: top, width, height } };
        left += width + gap;
        return button;
      }),
    );
  };
  const all = [
    ...line(['filters', 'values', 'columns'], y + gap),
    ...line(['rows'], y + box.height - height - gap),
  ];
  // A button that would cross the right edge is left out whole rather than cut. `index` was given
  // before, so it still counts within the fields of its area.
  return all.filter(({ box: own }) => own.x + own.width <= x + box.width);
}

/** Gives the room that is left between them. */
export function paintFieldButtons(fields: ChartFields, box: Box, brush: ChartBrush): Box {
  for (const { area, index, name, box: own } of fieldButtons(fields, box, (text, of) =>
    brush.widthOf(text, of),
  )) {
    brush.within(`field:${area}:${index}`, () => {
      brush.rect(own, {
        fill: { type: 'solid', color: '#E7E6E6' },
        line: { color: '#BFBFBF', widthPt: 0.75 },
      });
      const middle = own.y + own.height / 2;
      brush.text(name, font, { x: own.x + gap, y: middle, align: 'left' });
      const end = own.x + own.width - gap;
      // A small triangle that points down, as y grows downwards.
      const tip = [
        { x: end - 7, y: middle - 2 },
        { x: end, y: middle - 2 },
        { x: end - 3.5, y: middle + 2 },
      ];
      brush.polygon(tip, { fill: { type: 'solid', color: '#595959' } });
    });
  }
  // This goes by the fields and not by the buttons that fitted, so a row keeps its 19 points even
  // if none of its buttons is wide enough to be shown.
  const [above, below] = [
    fields.filters.length + fields.values.length + fields.columns.length > 0,
    fields.rows.length > 0,
  ].map(isThere => (isThere ? height + gap : 0)) as [number, number];
  // At least 1, since two rows take 38 and a box of 30 would otherwise end with a negative height.
  return { ...box, y: box.y + above, height: Math.max(box.height - above - below, 1) };
}
