// What a worksheet on a slide consists of: a workbook or a link to one, and a picture of what it shows.
import { fromBase64 } from '#core/bytes/base64.ts';
import { record } from '#core/checks/list-checks.ts';
import { type Check, must, optional, requirePositive, requireString } from '#core/checks/value-checks.ts';
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { readImagePixelSize } from '#painting/pictures/picture-headers.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { pictureFillFallbackImage } from '#shapes/pictures/picture-data.ts';

export interface WorksheetContent {
  /** In Base64, as the picture is. */
  readonly workbook?: string;
  /** In place of a workbook of its own: the address of a file, with the cells behind a "!". */
  readonly link?: string;
  /** What stands at the corners of linked cells. */
  readonly labels?: RangeLabels;
  /** PNG, JPEG or GIF. */
  readonly preview: string;
  /** As large as the cells are that the picture shows. */
  readonly width: number;
  readonly height: number;
}

const workbookType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export const contentChecks = {
  // Every package begins so.
  workbook: optional(
    must(value => typeof value === 'string' && value.startsWith('UEs'), 'must be a workbook'),
  ),
  link: optional(requireString),
  labels: optional(record({ first: requireString, last: requireString, end: requireString })),
  preview: requireString,
  width: requirePositive,
  height: requirePositive,
} satisfies Record<keyof WorksheetContent, Check>;

/** Gives the id of the slide's relationship to it. */
export function storeWorkbook(scope: EditScope, slide: string, { workbook, link }: WorksheetContent): string {
  return changeDeckParts(scope.parts, parts => {
    if (link !== undefined) return parts.relateOutside(slide.slice(1), 'oleObject', link);
    if (workbook === undefined) throw new Error('A worksheet needs a workbook or a link');
    const part = parts.add(
      'ppt/embeddings/Microsoft_Excel_Worksheet.xlsx',
      fromBase64(workbook),
      workbookType,
    );
    return parts.relate(slide.slice(1), 'package', part);
  });
}

/** Gives the id of the slide's relationship to it. */
export function storePreview(scope: EditScope, slide: string, { preview }: WorksheetContent): string {
  const picture = pictureFillFallbackImage(preview);
  if (!readImagePixelSize(picture.bytes))
    throw new Error('Worksheet object preview bytes do not match their content type');
  return addMediaPart(scope.parts, slide, picture, { shareIdentical: true });
}
