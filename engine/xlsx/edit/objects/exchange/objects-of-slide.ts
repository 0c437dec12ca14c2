// Shapes of a slide as objects that worksheets take.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { ownIdentity } from '#shapes/format/object-parts.ts';
import { inHost } from '#shapes/hosts/host-markup.ts';
import { type SlideGround, stateInherited } from '#shapes/hosts/inherited-look.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import { transformOf } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import { newerForm, withOlderForm } from './carried-equations.ts';
import { firstSlide } from './first-slide.ts';
import { anchorMarkup, packAnchors } from './sheet-drawing.ts';

/**
 * As `packObjects` packs them. `file` is a presentation, `ids` are shapes of its first slide; nothing where a sheet can't
 * hold all of them.
 */
export function objectsOfSlide(file: Uint8Array, ids: readonly number[]): Uint8Array | undefined {
  const source = new OfficePackage(file);
  const parts = new StagedParts(source);
  const found = firstSlide(parts);
  if (!found) return undefined;
  const { presentation, slide } = found;
  const root = first(parts.read(slide))!;
  const ground = groundOf(parts, presentation, slide);
  // Just the direct children of the shape tree are candidates, so the id of a group's member isn't
  // found here and the whole call gives nothing.
  const all = elements(first(first(root, 'cSld')!, 'spTree')!).map(newerForm);
  const boxes = new Map<string, Box>();
  const anchors: string[] = [];
  for (const id of ids) {
    const stored = all.find(each => attribute(ownIdentity(each), 'id') === String(id));
    // The edits below go to a copy, so they don't reach the tree that was searched above.
    const shape = stored && cloneTree(stored);
    // Members of groups, too.
    for (const each of shape ? [shape, ...walk(shape, 'sp')] : []) stateInherited(each, ground);
    const object = shape && inHost(shape, 'sheet');
    const box = object && boxOf(object);
    // An unknown id, a shape that `inHost` gives nothing for and one without a stored box all end
    // here: one failure drops the whole selection.
    if (!box) return undefined;
    // Has to come before `serialize`, since the anchor holds the object as text from then on.
    dropInnerLinks(object, parts, slide);
    boxes.set(String(id), box);
    anchors.push(anchorMarkup(serialize(withOlderForm(object))));
  }
  return packAnchors(source, parts, slide, anchors, boxes);
}

/**
 * Nearest layer first: the layout, then its master. The master is reached through the layout, so a
 * slide without a layout has no layers.
 */
function groundOf(parts: StagedParts, presentation: string, slide: string): SlideGround {
  const layout = parts.related(slide, 'slideLayout');
  const master = layout && parts.related(layout, 'slideMaster');
  const layers = [layout, master].flatMap(part => (part ? (first(parts.read(part)) ?? []) : []));
  return { layers, usualText: first(first(parts.read(presentation)), 'defaultTextStyle') };
}

/** Objects are anchored by the box that they cover once they are turned. */
function boxOf(object: LosslessNode): Box | undefined {
  const transform = transformOf(object);
  const [offset, size] = [first(transform, 'off'), first(transform, 'ext')];
  if (!transform || !offset || !size) return undefined;
  // Stored lengths are in EMU, 12700 to a point, so an offset of 1270000 becomes 100. A missing
  // attribute counts as 0.
  const points = (node: LosslessNode, name: string) => Number(attribute(node, name) ?? 0) / emuPerPoint;
  const box = {
    x: points(offset, 'x'),
    y: points(offset, 'y'),
    width: points(size, 'cx'),
    height: points(size, 'cy'),
  };
  // The stored size is that of the unturned shape: 100 by 20 points turned by 90 degrees covers 20
  // by 100.
  return isQuarterTurn(orientationOf(transform).rotation) ? onItsSide(box) : box;
}

/** Links to other slides lead nowhere in a workbook. */
function dropInnerLinks(object: LosslessNode, parts: StagedParts, slide: string): void {
  // Relationships that lead out of the package are left out of the set, so their links stay. They
  // still resolve, as `packAnchors` copies the slide's relationships to the drawing.
  const inner = new Set(parts.relationships(slide).flatMap(({ id, external }) => (external ? [] : [id])));
  // The attribute's prefix may be any, but there has to be one: a plain `id` names no
  // relationship. A link with an empty id goes, too.
  const isInner = (node: LosslessNode) =>
    /^hlink/.test(localName(node)) &&
    attributeEntries(node).some(
      ([name, value]) => name.endsWith(':id') && (value === '' || inner.has(value)),
    );
  // Links hang on an object's own properties and on those of its text. Strings among the children
  // are kept as they are.
  for (const holder of ['cNvPr', 'rPr', 'endParaRPr'].flatMap(name => walk(object, name)))
    holder.children = holder.children.filter(each => typeof each === 'string' || !isInner(each));
}
