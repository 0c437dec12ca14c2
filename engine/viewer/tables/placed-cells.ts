// The cells of a table as an editor needs them: where they lie on the slide, and the text in them.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { unfitted } from '#text/body/autofit.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import type { Box } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { PlacedText } from '#viewer/shapes/placed-text.ts';
import { frameOf } from '#viewer/shapes/shape-frame.ts';
import type { ShapeBuildContext } from '#viewer/stage/build-context.ts';
import { slideTextContext } from '#viewer/text/slide-text-context.ts';
import { cellBox } from './table-grid.ts';
import { layOutTable } from './table-layout.ts';

export interface PlacedCell {
  readonly row: number;
  readonly column: number;
  readonly rowspan: number;
  readonly colspan: number;
  /** On the slide, in the deck's unit. */
  readonly box: Box;
  text(): PlacedText;
}

/** The cells that show, row by row; none for a shape that is no table. */
export function placedCells(shape: SlideShape, context: ShapeBuildContext): readonly PlacedCell[] {
  const { tableData: table } = shape;
  if (!table) return [];
  const frame = frameOf(shape);
  const { grid, bodyOf } = layOutTable(table, frame.width, context);
  return grid.cells.map(each => {
    const { row, column, rowspan, colspan } = each.place;
    const box = cellBox(grid, each, table.rtl);
    return {
      row,
      column,
      rowspan,
      colspan,
      box: {
        x: (frame.x + box.x) / pointsPerPixel,
        y: (frame.y + box.y) / pointsPerPixel,
        width: box.width / pointsPerPixel,
        height: box.height / pointsPerPixel,
      },
      text: () => ({
        layout: layOutTextBody(bodyOf(each.cell), box, slideTextContext(context)),
        place: [1, 0, 0, 1, frame.x, frame.y],
        fittedHeight: box.height / pointsPerPixel,
        fit: () => unfitted,
      }),
    };
  });
}
