// The cells of a table as an editor needs them: where they lie on the slide, and the text in them.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { unfitted } from '#text/body/autofit.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import type { Box } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { frameOf } from '#viewer/context/shape-frame.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { slideTextContext } from '#viewer/text/slide-text-context.ts';
import { cellBox } from './table-grid.ts';
import { layOutTable } from './table-layout.ts';

export interface PlacedCell {
  readonly row: number;
  readonly column: number;
  readonly rowspan: number;
  readonly colspan: number;
  /** On the slide, in points. */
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
        x: frame.x + box.x,
        y: frame.y + box.y,
        width: box.width,
        height: box.height,
      },
      text: () => ({
        layout: layOutTextBody(bodyOf(each.cell), box, slideTextContext(context)),
        place: [1, 0, 0, 1, frame.x, frame.y],
        fittedHeight: box.height,
        fit: () => unfitted,
      }),
    };
  });
}
