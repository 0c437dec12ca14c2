// Moves, resizes, turns and reformats one shape.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { LengthUnit } from '#pptx/edit/batch/operation.ts';
import { inkToShape } from '#pptx/edit/ink/ink-to-shape.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';
import { isPlaced, transformOf } from '#shapes/place/write-box.ts';
import { fitGroupsAround } from './arrange/fit-groups.ts';
import { alignConnector, followShape, sitesOf } from './connectors/follow-shapes.ts';
import { editShape, placeholderOf, shapeWithId } from './edit-shape.ts';
import { formatSchemeOf } from './insert/theme-defaults.ts';
import { renumberSites } from './outlines/renumber-sites.ts';
import { readShapeView } from './shape-view.ts';
import {
  type GeometryChange,
  geometryKeys,
  inheritGeometry,
  withUnitSizes,
  writeGeometry,
} from './transform.ts';
import { diagramsToRedraw } from './update/resized-diagrams.ts';
import { changeFormat, type ShapeFormat } from './update/shape-update.ts';
import { boxOfView } from './view-box.ts';

export interface ShapeUpdate extends ShapeFormat, GeometryChange {
  /** A placeholder goes back to where its layout puts it. */
  readonly inheritPlaceholderGeometry?: true;
}

/** What can be said of ink, too; any other look makes it a shape. */
const inkKeys = new Set([
  ...['left', 'top', 'width', 'height', 'widthPt', 'heightPt'],
  ...['name', 'altText', 'altTextTitle', 'decorative', 'hidden', 'locked', 'aspectRatioLocked'],
]);

/** Changes a shape as asked; what isn't named stays. */
export function updateShape(
  scope: EditScope,
  part: string,
  id: string,
  change: ShapeUpdate,
  unit?: LengthUnit,
): void {
  // From here on widthPt and heightPt also stand as width and height in the operation's unit, so
  // the steps below need to ask for those two alone.
  const update = withUnitSizes(change, unit);
  // Goes by the keys and not by their values: a fill turns ink into a shape first, while a new
  // name or place leaves it ink.
  if (Object.keys(update).some(key => !inkKeys.has(key))) inkToShape(scope, part, id);
  const surroundings = textPartOf(scope, part);
  const isResized = update.width !== undefined || update.height !== undefined;
  // Asked for before the edit and run after it, as a new drawing depends on the size before as
  // well as on the new one.
  const redraw = isResized ? diagramsToRedraw(scope, part, id) : undefined;
  // The part's text from before the edit is needed twice below: to release what a replaced picture
  // used, and to find the former connection sites.
  const before = scope.text(part);
  editShape(scope, part, id, (shape, place) => {
    if (update.inheritPlaceholderGeometry) {
      if (placeholderOf(shape) === undefined)
        throw new Error(`Shape ${id} is not a placeholder: it has no layout frame to inherit`);
      inheritGeometry(shape);
    }
    const isMoved = geometryKeys.some(key => update[key] !== undefined);
    // The layout's box is read just for a shape that is moved without a place of its own, since
    // this means reading the shape's whole view.
    const inherited = isMoved && !isPlaced(shape) ? inheritedBox(scope, part, id) : undefined;
    // Has to be taken before writeGeometry, or the two fits below would compare the new size with
    // itself.
    const size = sizeOf(transformOf(shape));
    writeGeometry(shape, update, unit, place, inherited);
    fitModels(shape, size);
    fitTable(shape, size);
    changeFormat(shape, withColorNames(update, surroundings.color), {
      picture: surroundings.picture,
      // Other shapes named in the update are looked up in the same part.
      shapeId: other => scope.shapeId(part, other),
      formatScheme: () => formatSchemeOf(scope.parts, part),
    });
  });
  if (update.image) releaseDeletedShapeRelationships(scope.parts, part, before, scope.text(part));
  redraw?.();
  if (geometryKeys.some(key => update[key] !== undefined)) fitGroupsAround(scope, part, id);
  // Comes before settleConnectors, so that connectors already name their new sites when they are
  // made to follow.
  if (update.autoShapeType !== undefined) keepSites(scope, part, scope.shapeId(part, id), before);
  settleConnectors(scope, part, id, update);
}

/**
 * The numbers stay as the texts in the file, which lets the fits below compare them exactly.
 * Without a stated size the result is undefined, and both fits then do nothing.
 */
const sizeOf = (transform: LosslessNode | undefined) => {
  const size = first(transform, 'ext');
  return size && ([attribute(size, 'cx')!, attribute(size, 'cy')!] as const);
};

/** Columns and rows grow along: they alone say how large a table is. */
function fitTable(frame: LosslessNode, before: ReturnType<typeof sizeOf>): void {
  const table = walk(frame, 'tbl')[0];
  const size = sizeOf(transformOf(frame));
  if (!table || !before || !size || String(size) === String(before)) return;
  const scale = (nodes: readonly LosslessNode[], name: string, by: number) => {
    // A former size of 0 gives Infinity or NaN, and a new size of 0 gives 0; in both cases the
    // columns or rows keep what they have.
    if (!Number.isFinite(by) || by <= 0) return;
    for (const node of nodes)
      setAttribute(node, name, String(Math.round(Number(attribute(node, name)) * by)));
  };
  // A frame that goes from 952500 to 1905000 gives the factor 2, so a column of 300000 becomes
  // 600000. Each column is rounded by itself, so their sum may be off from the frame by a few EMU.
  scale(walk(table, 'gridCol'), 'w', Number(size[0]) / Number(before[0]));
  scale(elements(table, 'tr'), 'h', Number(size[1]) / Number(before[1]));
}

/** 3-D models and zooms say once more, within their frame, how large they are. */
function fitModels(frame: LosslessNode, before: ReturnType<typeof sizeOf>): void {
  const size = sizeOf(transformOf(frame));
  if (!before || !size || String(size) === String(before)) return;
  for (const name of ['model3d', 'zmPr'])
    for (const own of walk(frame, name).map(each => first(first(first(each, 'spPr'), 'xfrm'), 'ext'))) {
      // An inner size follows if it was exactly that of the frame; one that differed already is
      // left alone.
      if (!own || attribute(own, 'cx') !== before[0] || attribute(own, 'cy') !== before[1]) continue;
      setAttribute(own, 'cx', size[0]);
      setAttribute(own, 'cy', size[1]);
    }
}

/**
 * What can shift a shape's connection sites. A change of fill or text alone makes no connector
 * move.
 */
const formKeys = [
  ...geometryKeys,
  'inheritPlaceholderGeometry',
  'autoShapeType',
  'shapeAdjustments',
] as const;

/** Another form has other sites: connectors stay at the nearest one. */
function keepSites(scope: EditScope, part: string, id: string, before: string): void {
  // Reads the sites from both texts, so it has to run after the edit is written.
  const [former, now] = [before, scope.text(part)].map(text => sitesOf(scope, part, text, id));
  // With no sites on one of the two sides there is nothing to match, and the connectors keep their
  // numbers.
  if (former!.length > 0 && now!.length > 0) renumberSites(scope, part, id, former!, now!);
}

/** Attached connectors go where the shape goes, and one that was attached reaches for its shapes. */
function settleConnectors(scope: EditScope, part: string, id: string, update: ShapeUpdate): void {
  const isAttached = Boolean(update.connectorStart || update.connectorEnd);
  // A place stated in the same update wins: the connector is then not stretched to its shapes.
  // Detaching an end, with null, doesn't align it either.
  if (isAttached && geometryKeys.every(key => update[key] === undefined)) {
    alignConnector(scope, part, scope.shapeId(part, id));
  }
  if (formKeys.some(key => update[key] !== undefined)) followShape(scope, part, id);
}

/** Where a placeholder stands that says nothing about it. */
function inheritedBox(scope: EditScope, part: string, id: string): PlacedBox | undefined {
  const text = scope.text(part);
  const view = readShapeView(scope.parts, part, text, shapeWithId(text, scope.shapeId(part, id)));
  // No size at all means that the layout gave no place either. writeGeometry then fails unless the
  // change states left, top, width and height. A line, with just one of the two sizes 0, still
  // counts as placed.
  return view.width === 0 && view.height === 0 ? undefined : boxOfView(view);
}
