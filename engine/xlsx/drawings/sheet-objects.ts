// The pictures and shapes of a worksheet, where its cells are now. Lengths are points.

import type { ReadCells } from '#charts/read/source-cells.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import { attr, booleanAttr, child, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { anchorBox, anchorContents, layoutDrawing } from '#objects/placed/placed-drawing.ts';
import { keptDrawingUri } from '#painting/pictures/drawing-uri.ts';
import type { Box } from '#types/scene.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cellPictures } from '#xlsx/read/cells/cell-pictures.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';
import { drawSlicer } from '#xlsx/slicers/draw-slicer.ts';
import { drawTimeline } from '#xlsx/slicers/draw-timeline.ts';
import { hasFrames } from '#xlsx/slicers/frame-parts.ts';
import { slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { timelineNamed } from '#xlsx/slicers/read-timelines.ts';
import { hasControls } from './controls/read-controls.ts';
import { drawnControls } from './controls/sheet-controls.ts';
import { drawnCellPictures } from './drawn-cell-pictures.ts';
import { markerPoint } from './marker-point.ts';
import { olderPictures } from './older-pictures.ts';
import { pictureDataUri, pictureSource } from './picture-data.ts';
import { cellsOfChart, sheetChart } from './sheet-charts.ts';
import { sheetDiagram } from './sheet-diagrams.ts';
import type { ObjectsOptions, ShownObject } from './shown-object.ts';

/**
 * The objects of a worksheet or chart sheet in their painting order; none for one without a drawing. What charts name
 * without a sheet lies in `home`.
 */
export function sheetObjects(
  book: Workbook,
  sheet: Pick<Sheet, 'part'>,
  options: ObjectsOptions,
  home = 'cells' in sheet ? (sheet as Sheet) : firstSheet(book),
): readonly ShownObject[] {
  const source = book.package;
  if (!source.has(sheet.part)) return [];
  // A chart sheet has no `cells`; it gets neither pictures in cells nor controls, and the
  // workbook's setting for hidden objects isn't asked for it.
  const worksheet = 'cells' in sheet ? (sheet as Sheet) : undefined;
  const inCells = worksheet ? drawnCellPictures(book, worksheet, options) : [];
  // Pictures in cells belong to the cells, so they stay where the workbook hides its objects.
  if (worksheet && !showsObjects(book)) return inCells;
  const controls = worksheet ? drawnControls(book, worksheet, options) : [];
  // Gathered before the drawing is looked for, because older markup and controls can be there on a
  // sheet that has no drawing part.
  const older = [...olderPictures(book, sheet, options), ...controls];
  const part = source.related(sheet.part, 'drawing');
  if (!part || !source.has(part)) return [...inCells, ...older];
  const theme = source.related(book.part, 'theme');
  const links = new Map(source.relationships(part).map(link => [link.id, link]));
  // The way of reading is handed in, so that pictures, drawings and photos all pass the same
  // checks: a known link, not external, with its target in the package.
  const pictureBehind = (link: ResolvedRelationship | undefined, read: typeof pictureDataUri) =>
    link && !link.external && source.has(link.target) ? read(source, link.target) : undefined;
  const look = {
    theme: theme && source.has(theme) ? source.xml(theme) : undefined,
    measure: options.measure,
  };
  const drawn = layoutDrawing(part, source.xml(part), {
    ...look,
    marker: marker => markerPoint(marker, options),
    picture: id => pictureBehind(links.get(id), pictureDataUri),
    // The bytes are handed over as a function, so they are read only if `keptDrawingUri` asks for
    // them.
    drawing: (id, colors) =>
      pictureBehind(links.get(id), (from, target) => {
        const version = from.partVersion(target);
        return version && keptDrawingUri(version, () => from.partPeek(target), colors);
      }),
    ...(options.namesPhotos && { photo: id => pictureBehind(links.get(id), pictureSource) }),
    // A frame is tried as a slicer, then a timeline, then a chart, and last as a diagram. A name
    // that leads to no slicer or timeline falls through to the next kind; a frame that is none of
    // them shows nothing.
    graphic: (frame, box, drawn) => {
      const named = attr(descendants(frame, 'slicer')[0], 'name');
      const slicer = named ? slicerNamed(book, sheet, named) : undefined;
      if (slicer) return drawSlicer(book, slicer, box, options.locale);
      const timed = attr(descendants(frame, 'timeslicer')[0], 'name');
      const timeline = timed ? timelineNamed(book, sheet, timed) : undefined;
      if (timeline) return drawTimeline(book, timeline, box);
      const id = attr(descendants(frame, 'chart')[0], 'id');
      const chart = links.get(id)?.target;
      if (!id) {
        // Undefined unless the geometry tells its `screen`; the diagram is then laid out for `box`
        // itself.
        const madeFor = boxOnScreen(source.xml(part), frame, options);
        return sheetDiagram(source, part, frame, box, { ...look, source: drawn, madeFor }) ?? [];
      }
      if (!chart || !source.has(chart)) return [];
      const place = {
        name: drawn.address ?? '',
        box,
        source: drawn,
        measure: options.measure,
        ...(options.locale && { locale: options.locale }),
      };
      // Called without cells, `sheetChart` falls back to those of `cellsOfChart` for the same
      // book, `home` and part.
      const layOut = (cells?: ReadCells) => sheetChart(book, home, chart, place, cells);
      if (!options.charts) return layOut();
      // Part, name, place and size make the key, so a chart that moved or was resized has another
      // one. What its cells hold isn't in the key; the way to read them is handed over beside it.
      const key = [chart, place.name, box.x, box.y, box.width, box.height].join(' ');
      return options.charts.shown(key, cellsOfChart(book, home, chart), layOut);
    },
    ...(options.diagnose && { diagnose: options.diagnose }),
  });
  const shown = options.onPaper ? drawn.filter(({ anchor }) => isPrinted(anchor)) : drawn;
  // Later ones paint over earlier ones: pictures in cells lie lowest, then the drawing's objects,
  // then older pictures and controls.
  return [...inCells, ...shown, ...older];
}

/** Of the object with this content, where it is drawn on paper. */
function boxOnScreen(drawing: XmlNode, content: XmlNode, options: ObjectsOptions): Box | undefined {
  const { screen } = options.geometry;
  // `includes` compares nodes by identity, so `content` must come from the same tree as `drawing`;
  // an equal copy wouldn't be found.
  const anchor = screen && childElements(drawing).find(each => anchorContents(each).includes(content));
  // `screen!` holds because the marker is used only once an anchor was found, which needs a
  // `screen`.
  const marker = (node: XmlNode) => markerPoint(node, { ...options, geometry: screen! });
  return anchor && anchorBox(anchor, { marker });
}

/**
 * Only an explicit false keeps an object off paper; without the attribute it is printed.
 */
const isPrinted = (anchor: XmlNode) => booleanAttr(child(anchor, 'clientData'), 'fPrintsWithSheet') !== false;

/** Only where the objects stand: nothing of them is laid out. */
export function objectBoxes(
  book: Workbook,
  sheet: Pick<Sheet, 'part'>,
  options: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly Box[] {
  const { package: source } = book;
  const part = source.has(sheet.part) && source.related(sheet.part, 'drawing');
  if (!part || !source.has(part) || !showsObjects(book)) return [];
  const marker = (node: XmlNode) => markerPoint(node, options);
  // Anchors without a box drop out, so the list can be shorter than the drawing, and its indexes
  // don't match the anchors. Pictures in cells, older pictures and controls aren't among the
  // boxes.
  return childElements(source.xml(part)).flatMap(anchor => anchorBox(anchor, { marker }) ?? []);
}

/** Whether the sheet shows charts, slicers or controls, which change with the cells of the whole workbook. */
export function showsCells(book: Workbook, sheet: Pick<Sheet, 'part'>): boolean {
  const source = book.package;
  // Pictures in cells are asked of the whole workbook, so one entry is enough to give true for
  // each of its sheets.
  if (hasControls(book, sheet) || cellPictures(book).size > 0) return true;
  const part = source.has(sheet.part) && source.related(sheet.part, 'drawing');
  if (!part || !source.has(part)) return false;
  // The kinds of the drawing's relationships are enough to tell of charts; no chart has to be
  // read.
  return ['chart', 'chartEx'].some(kind => source.related(part, kind)) || hasFrames(book, sheet);
}

/** The picture that repeats behind the sheet's cells, as a data URI. */
export function backgroundPicture({ package: source }: Workbook, sheet: Sheet): string | undefined {
  // The id stands in the sheet's own markup, so it is looked up among the relationships of the
  // sheet's part, not of its drawing.
  const id = attr(child(storedShell(source, sheet.part), 'picture'), 'id');
  const link = id ? source.relationships(sheet.part).find(each => each.id === id) : undefined;
  return link && !link.external && source.has(link.target) ? pictureDataUri(source, link.target) : undefined;
}
