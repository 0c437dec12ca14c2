// The pictures and shapes of a worksheet, where its cells are now. Lengths are points.
import { toBase64 } from '#core/bytes/base64.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { type DrawnObject, layoutDrawing } from '#objects/sheets/sheet-drawing.ts';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { splitSheet } from '#xlsx/read/sheet-shell.ts';

/**
 * Divides the marker offsets of a drawing into points: 63,500 becomes 5.
 */
const emuPerPoint = 12_700;

export interface ObjectsOptions {
  readonly geometry: SheetGeometry;
  /** Points for one unit of the geometry. */
  readonly pointsPerUnit: number;
  readonly measure: TextMeasurer;
  readonly diagnose?: (message: string) => void;
}

/** The objects of the sheet in their painting order; none for a sheet without a drawing. */
export function sheetObjects(book: Workbook, sheet: Sheet, options: ObjectsOptions): readonly DrawnObject[] {
  const source = book.package;
  // A sheet whose part isn't in the package counts as one without a drawing, and so does one whose
  // drawing is named but absent.
  if (!source.has(sheet.part)) return [];
  const part = source.related(sheet.part, 'drawing');
  if (!part || !source.has(part)) return [];
  const theme = source.related(book.part, 'theme');
  // Pictures and charts refer to their parts by ids that belong to the drawing's own
  // relationships, not to those of the sheet. Both callbacks below look them up here.
  const links = new Map(source.relationships(part).map(link => [link.id, link]));
  return layoutDrawing(part, source.xml(part), {
    theme: theme && source.has(theme) ? source.xml(theme) : undefined,
    measure: options.measure,
    marker: marker => markerPoint(marker, options),
    // Undefined stands for an unknown id, a picture outside the package, an absent part and a
    // format that can't be turned into an image.
    picture: id => {
      const link = links.get(id);
      return link && !link.external && source.has(link.target)
        ? pictureDataUri(source, link.target)
        : undefined;
    },
    // A frame gets a plain box with the chart's title in it. Without a chart, or without its part
    // in the package, the title is empty and only the rectangle is left.
    graphic: (frame, box, drawn) => {
      const id = attr(descendants(frame, 'chart')[0], 'id');
      const chart = links.get(id)?.target;
      const title = chart && source.has(chart) ? chartTitle(source.xml(chart)) : '';
      return framePrimitives(title, box, drawn, options.measure);
    },
    ...(options.diagnose && { diagnose: options.diagnose }),
  });
}

/** The texts of a chart's own title. */
function chartTitle(root: XmlNode): string {
  const title = child(child(root, 'chart'), 'title');
  return title ? descendants(title, 't').map(textContent).join('') : '';
}

/** The place of an object that isn't drawn yet, with its title. */
function framePrimitives(
  title: string,
  box: Box,
  source: SceneSource,
  { measure }: TextMeasurer,
): Primitive[] {
  const font = { family: 'Calibri', size: 14, color: '#595959' };
  // Centres the title: in a box at 100 that is 200 wide, a title of 80 starts at 160. A title
  // wider than the box starts left of it and is clipped to the box.
  const x = box.x + (box.width - measure(title, font)) / 2;
  return [
    { kind: 'rect', ...box, fill: '#FFFFFF', stroke: '#D9D9D9', strokeWidth: 0.75, source },
    ...(title ? [{ kind: 'text' as const, text: title, font, x, y: box.y + 24, clip: box, source }] : []),
  ];
}

/** The picture that repeats behind the sheet's cells, as a data URI. */
export function backgroundPicture({ package: source }: Workbook, sheet: Sheet): string | undefined {
  if (!source.has(sheet.part)) return undefined;
  const id = attr(child(splitSheet(source.partPeek(sheet.part)).shell, 'picture'), 'id');
  // This id belongs to the sheet's relationships, unlike those of pictures in a drawing.
  const link = id ? source.relationships(sheet.part).find(each => each.id === id) : undefined;
  return link && !link.external && source.has(link.target) ? pictureDataUri(source, link.target) : undefined;
}

/** A marker names a cell and a distance into it, which ends with the cell. */
function markerPoint(
  marker: XmlNode,
  { geometry, pointsPerUnit }: ObjectsOptions,
): { x: number; y: number } | undefined {
  const number = (name: string) => Number(textContent(child(marker, name)) || 0);
  const [column, row] = [number('col') + 1, number('row') + 1];
  // Files count from 0, the geometry from 1. One line past the last is allowed, so that an object
  // can end at the sheet's far edge. The condition is negated as a whole so that NaN from
  // unreadable text is refused too.
  if (!(column >= 1 && column <= lastColumn + 1 && row >= 1 && row <= lastRow + 1)) return undefined;
  // Start of the line plus the offset, capped at the line's size. In a column of 48 points, 63,500
  // gives 5 points, but 1,270,000 would be 100 and stops at 48. Narrowing a column therefore pulls
  // the marker along. Beyond the geometry's last line there is no size to ask for, so the cap is
  // 0.
  const along = (lines: SheetGeometry['rows'], line: number, offset: string) =>
    lines.start(line) * pointsPerUnit +
    Math.min(number(offset) / emuPerPoint, line > lines.last ? 0 : lines.size(line) * pointsPerUnit);
  return { x: along(geometry.columns, column, 'colOff'), y: along(geometry.rows, row, 'rowOff') };
}

const types: Readonly<Record<string, string>> = {
  png: 'png',
  jpg: 'jpeg',
  jpeg: 'jpeg',
  gif: 'gif',
  bmp: 'bmp',
  webp: 'webp',
};

/**
 * Keyed by the version object of a part, so an entry lasts no longer than that object does, and a
 * part with a new version object is encoded again.
 */
const encoded = new WeakMap<object, string>();

/** Made once for each version of a picture's part. */
function pictureDataUri(source: OfficePackage, part: string): string | undefined {
  const version = source.partVersion(part);
  if (!version) return undefined;
  const known = encoded.get(version);
  if (known) return known;
  const bytes = source.partPeek(part);
  const extension = part.slice(part.lastIndexOf('.') + 1).toLowerCase();
  // Metafiles are converted to SVG first, and their URI has a media type of its own instead of an
  // image type, which whoever reads it has to know.
  const svg = extension === 'emf' || extension === 'wmf' ? metafileSvg(bytes) : undefined;
  const type = types[extension];
  if (!svg && !type) return undefined;
  const uri = svg
    ? `data:application/x-kestro-emf+svg;base64,${toBase64(new TextEncoder().encode(svg))}`
    : `data:image/${type};base64,${toBase64(bytes)}`;
  // Only successes are kept; a format that isn't supported is looked at again on each call.
  encoded.set(version, uri);
  return uri;
}
