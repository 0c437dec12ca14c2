// What a slide stores of a worksheet: the workbook, and the picture that shows its cells.
import { toBase64 } from '#core/bytes/base64.ts';
import { shownWorksheet } from '#pages/shared/worksheets/shown-worksheet.ts';
import { inPoints } from '#pages/slides/shapes/frames.ts';
import type { WorksheetContent } from '#pptx/edit/worksheets/worksheet-content.ts';

/** `before` is the workbook as the slide had it until now. */
export async function worksheetContent(bytes: Uint8Array, before?: Uint8Array): Promise<WorksheetContent> {
  const { workbook, picture, width, height } = await shownWorksheet(bytes, before);
  return { workbook: toBase64(workbook), preview: toBase64(picture), ...inPoints({ width, height }) };
}
