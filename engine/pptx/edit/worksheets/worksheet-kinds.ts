import { record } from '#core/checks/list-checks.ts';
import {
  optional,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { tr } from '#types/tr.ts';
import { leavePicture } from './leave-picture.ts';
import { replaceWorksheet } from './replace-worksheet.ts';
import { contentChecks, storePreview, storeWorkbook, type WorksheetContent } from './worksheet-content.ts';
import { worksheetFrame } from './worksheet-frame.ts';

interface WorksheetInsert extends WorksheetContent {
  readonly left: number;
  readonly top: number;
  readonly name?: string | null;
  /** How much larger the frame is than the cells; 1 without it. */
  readonly scale?: number;
}

export const worksheetKinds = {
  'worksheet.insert': kind<{
    readonly frameId?: string | null;
    readonly worksheet: WorksheetInsert;
    /** An empty placeholder that the worksheet takes the place of. */
    readonly placeholderShapeId?: string | null;
  }>({
    fields: {
      frameId: stringOrNull,
      worksheet: record({
        ...contentChecks,
        left: requireNumber,
        top: requireNumber,
        name: stringOrNull,
        scale: optional(requirePositive),
      }),
      placeholderShapeId: stringOrNull,
    },
    creates: ({ frameId }) => [frameId],
    step: () => tr('Insert Worksheet'),
    run(scope, operation) {
      const { frameId: asked, worksheet, unit, placeholderShapeId } = operation;
      const slide = scope.partOf(operation);
      const [workbook, preview] = [
        storeWorkbook(scope, slide, worksheet),
        storePreview(scope, slide, worksheet),
      ];
      const place = { asked, name: worksheet.name, usualName: 'Worksheet', placeholderShapeId };
      const emu = (length: number) => toEmu(length, unit);
      const { left, top, width, height, scale = 1 } = worksheet;
      const box = {
        left: emu(left),
        top: emu(top),
        width: emu(width * scale),
        height: emu(height * scale),
        own: { width: emu(width), height: emu(height) },
      };
      insertFrame(scope, slide, place, (id, name, placeholder) =>
        worksheetFrame(
          {
            id,
            name,
            ...box,
            workbook,
            isLinked: worksheet.link !== undefined,
            labels: worksheet.labels,
            preview,
          },
          placeholder,
        ),
      );
    },
    // It takes a whole workbook and a picture of its cells.
    help: false,
  }),
  /** The workbook after it was edited; the frame grows and shrinks with the cells that it shows. */
  'worksheet.replace': kind<WorksheetContent & { readonly frameId: string }>({
    fields: { ...contentChecks, frameId: requireString },
    step: () => tr('Edit Worksheet'),
    run(scope, operation) {
      const { frameId, unit } = operation;
      replaceWorksheet(scope, scope.partOf(operation), frameId, operation, length => toEmu(length, unit));
    },
    // It takes a whole workbook and a picture of its cells.
    help: false,
  }),
  'object.picture': kind<{ readonly frameId: string }>({
    fields: { frameId: requireString },
    step: () => tr('Convert to Picture'),
    run: (scope, operation) => leavePicture(scope, scope.partOf(operation), operation.frameId),
    help: 'Leaves only the picture of an object that comes from another file or program.',
  }),
};
