// Edits of objects that other editors open: worksheets on slides.
import { toBase64 } from '#core/bytes/base64.ts';
import { worksheetProgram } from '#pptx/edit/worksheets/worksheet-frame.ts';
import { blankWorkbook } from '#xlsx/embedded/copied-workbook.ts';
import { changedBeside } from './chart-structure.ts';
import type { Scenario } from './scenarios.ts';

/** One white dot. */
const preview =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP8/x8AAwMCAO+ip1sAAAAASUVORK5CYII=';
/**
 * A fixed date keeps the current time out of the workbook.
 */
const workbook = toBase64(blankWorkbook({ author: 'Ann', at: new Date(0) }));
const content = { workbook, preview, width: 300, height: 120 };

export const objectScenarios: Readonly<Record<string, Scenario>> = {
  'a number of each chart': {
    // Charts whose data is in a linked file are passed over. A deck without a fitting chart gives
    // an empty list, not undefined.
    edit: ({ slides }) => {
      const number = { series: 0, point: 0, by: 1, step: 1 };
      const charts = slides.flatMap(({ index, shapes }) =>
        shapes.flatMap(({ id, chartData }) =>
          chartData?.chart && !chartData.linkedFile ? [{ slideIndex: index, frameId: String(id) }] : [],
        ),
      );
      return charts.map(place => ({ type: 'chart.data', ...place, change: { number } }));
    },
    spoils: changedBeside,
  },
  'worksheets inserted and edited': {
    edit: ({ slides }) => {
      if (slides.length === 0) return undefined;
      // Worksheets that the deck already has: of the right program, with a part of their own and
      // not linked.
      const stored = slides.flatMap(({ index, shapes }) =>
        shapes
          .filter(({ ole, oleLink }) => ole?.progId === worksheetProgram && ole.partPath && !oleLink)
          .map(({ id }) => ({ slideIndex: index, frameId: String(id) })),
      );
      const worksheet = { ...content, left: 20, top: 30, scale: 2, name: 'Cells & more' };
      // The insertion must come first, because the first replacement addresses its frame 'new'.
      // The height of 200 stands behind the spread and so wins over the 120 in `content`.
      return [
        { type: 'worksheet.insert', slideIndex: 0, frameId: 'new', worksheet },
        ...[{ slideIndex: 0, frameId: 'new' }, ...stored].map(
          place => ({ type: 'worksheet.replace', ...place, ...content, height: 200 }) as const,
        ),
      ];
    },
    // The scale of 2 from the insertion must outlive the replacement: 300 × 2 is 600 and 200 × 2
    // is 400, where the old height would give 240. The name finds the frame again.
    holds: after => {
      const made = after.slides[0]!.shapes.find(({ name }) => name === 'Cells & more');
      return made?.ole?.progId === worksheetProgram && made.width === 600 && made.height === 400;
    },
  },
};
