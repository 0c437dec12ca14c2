// The selected objects of a sheet as a picture, for documents of other kinds and other programs.
import { attr } from '#core/xml/node.ts';
import { anchorContents, objectIdentity } from '#objects/placed/placed-drawing.ts';
import { partPicture } from '#pages/output/pictures/part-picture.ts';
import { bookToCopy, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { loadOwnImages } from '#painting/painter/image-sources.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { unionOf } from '#shapes/place/frames.ts';
import type { Box, Scene } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { ShownObject } from '#xlsx/drawings/shown-object.ts';
import { drawnCells } from '#xlsx/embedded/worksheet-picture.ts';
import { scaledPrimitive } from '#xlsx/grid/window/sheet-scene.ts';
import { commonRange, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { usedRange } from '#xlsx/print/used-range.ts';

export interface SelectedPicture {
  /** PNG. */
  readonly picture: Blob;
  readonly pictureSize: PictureSize;
  /** The same as a page of lines and letters. */
  readonly scene: Scene;
  /** The part of the sheet that it covers, in points. */
  readonly box: Box;
}

/** Nothing where only controls and notes are selected. */
export async function selectedPicture(session: SheetSession): Promise<SelectedPicture | undefined> {
  // An empty list must not reach pictureOf, which needs at least one box to have a frame.
  const shown = selectedAsShown(session);
  return shown.length > 0 ? pictureOf(session, shown) : undefined;
}

/** The selected objects, or else the selected cells with what lies over them. */
export async function selectionAsPicture(session: SheetSession): Promise<Omit<SelectedPicture, 'box'>> {
  // Objects win over cells: the selected range counts only if no selected object can be shown.
  const objects = await selectedPicture(session);
  if (objects) return objects;
  const { book, sheet, selection, options } = session;
  const geometry = session.geometry(sheet);
  // Of several selected ranges only the last one is pictured.
  const selected = selection.ranges.at(-1)!;
  // A range that reaches the last row or column is taken as whole lines and cut to the used range,
  // since it would be far too large to paint. With whole column C selected and A1:E20 used, C1:C20
  // remains. Where the two share nothing, shownPart leaves the first cell of the range.
  const isWhole = selected.bottom === lastRow || selected.right === lastColumn;
  const range = isWhole ? shownPart(selected, usedRange(book, sheet, [], geometry)) : selected;
  const cells = drawnCells(book, sheet, range, { geometry, ...options });
  // drawnCells measures in pixels and a scene in points, so the size and every primitive are
  // scaled by the same factor; scaling only one would cut the picture off or leave a margin.
  const part = {
    ...cells,
    width: cells.width * pointsPerPixel,
    height: cells.height * pointsPerPixel,
    primitives: cells.primitives.map(each => scaledPrimitive(each, pointsPerPixel)),
  };
  const { canvas, size, scene } = partPicture(part, await imagesOf(session, part));
  return { picture: await canvas.convertToBlob({ type: 'image/png' }), pictureSize: size, scene };
}

/** Whole rows and columns show nothing behind the last cell. */
const shownPart = (lines: Range, used: Range | undefined): Range =>
  (used && commonRange(lines, used)) ?? { ...lines, bottom: lines.top, right: lines.left };

/**
 * Images have to be loaded before painting, so both callers wait for this and hand the result to
 * partPicture.
 */
const imagesOf = ({ options }: SheetSession, scene: Scene) =>
  loadOwnImages(scene, {
    decode: options.decode,
    createCanvas: (across, down) => new OffscreenCanvas(across, down),
  });

/** Objects of a sheet as one picture. */
export async function pictureOf(
  session: SheetSession,
  shown: readonly ShownObject[],
): Promise<SelectedPicture> {
  // The smallest frame around all the boxes. It becomes the part of the scene that is painted.
  const frame = unionOf(shown.map(({ box }) => box));
  const primitives = shown.flatMap(each => each.primitives);
  // The scene reaches from the sheet's corner to the far edges of the frame, because the
  // primitives keep their places on the sheet. With a frame at x 100 that is 50 wide, the scene is
  // 150 wide and the part from 100 to 150 is painted.
  const [width, height] = [frame.x + frame.width, frame.y + frame.height];
  const scene = { width, height, primitives, diagnostics: [] };
  const painted = partPicture(scene, await imagesOf(session, scene), frame);
  return {
    picture: await painted.canvas.convertToBlob({ type: 'image/png' }),
    pictureSize: painted.size,
    scene: painted.scene,
    box: painted.box,
  };
}

/**
 * Draws the objects of the whole sheet and keeps the selected ones, matched by the id in their
 * anchor's XML. Objects without an anchor drop out, so the result can be shorter than the
 * selection or empty. The order is that of sheetObjects, not that in which things were selected.
 */
function selectedAsShown(session: SheetSession): readonly ShownObject[] {
  const { sheet, options } = session;
  const book = bookToCopy(session);
  const ids = new Set(selectedObjects(session).map(({ id }) => id));
  // Asks for places in points, which is what the box and the scene of the picture are told in.
  const places = { geometry: session.geometry(sheet), pointsPerUnit: pointsPerPixel };
  return sheetObjects(book, sheet, { ...places, measure: options.measure, locale: options.locale }).filter(
    ({ anchor }) => anchor && ids.has(attr(objectIdentity(anchorContents(anchor)[0]), 'id')),
  );
}
