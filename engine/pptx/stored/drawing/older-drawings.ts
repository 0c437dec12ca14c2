// The slide's older drawing, in which old files keep the pictures of their objects.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

const isNamed = (shape: LosslessNode, names: ReadonlySet<string>) =>
  attributeEntries(shape).some(([name, value]) => (name === 'id' || name === 'o:spid') && names.has(value));

const isLink = (name: string) => name === 'o:relid' || name === 'r:id';

const olderDrawings = (parts: StagedParts, slide: string): readonly string[] =>
  parts
    .relationships(slide)
    .flatMap(({ type, target }) => (type.endsWith('/vmlDrawing') && parts.has(target) ? [target] : []));

/** The part with the picture that a shape shows there. */
export function drawnPicture(parts: StagedParts, slide: string, shape: string): string | undefined {
  // The first drawing whose shape leads to a picture inside the package wins. A shape without
  // picture data leaves `id` undefined, which matches no relationship, and the search goes on.
  for (const drawing of olderDrawings(parts, slide)) {
    const own = [...walk(first(parts.read(drawing))!, 'shape')].find(each => isNamed(each, new Set([shape])));
    const [data] = own ? walk(own, 'imagedata') : [];
    const id = data && attributeEntries(data).find(([name]) => isLink(name))?.[1];
    const link = parts.relationships(drawing).find(each => each.id === id && !each.external);
    if (link) return link.target;
  }
  return undefined;
}

/** Older programs take the picture from there: the shapes show that of the slide's relationship `preview`. */
export function showInOlderDrawings(
  parts: StagedParts,
  slide: string,
  shapes: ReadonlySet<string>,
  preview: string,
): void {
  const picture = parts.relationships(slide).find(({ id }) => id === preview);
  for (const drawing of olderDrawings(parts, slide)) {
    // `repoint` adds a relationship before it looks at shapes, so a drawing that shows none of
    // them must not get that far.
    const shown = walk(first(parts.read(drawing))!, 'shape').some(shape => isNamed(shape, shapes));
    if (picture && shown) repoint(parts, drawing, shapes, picture.target);
  }
}

/** Without the shapes that only removed markup of the slide named: programs would go on showing them. */
export function dropFromOlderDrawings(
  parts: StagedParts,
  slide: string,
  removed: string,
  remaining: string,
): void {
  // A shape that the remaining markup still names stays: if `_x1` and `_x2` were removed but `_x2`
  // is named elsewhere, only `_x1` goes.
  const gone = shapesNamedIn(removed).difference(shapesNamedIn(remaining));
  if (gone.size === 0) return;
  for (const { id, type, target } of parts.relationships(slide)) {
    if (!type.endsWith('/vmlDrawing') || !parts.has(target)) continue;
    if (!walk(first(parts.read(target)), 'shape').some(shape => isNamed(shape, gone))) continue;
    const root = parts.root(target);
    // Taken before the shapes go, so that it can be compared with what is left afterwards.
    const links = linksOfPictures(root);
    // Shapes can lie in groups at any depth, so each group is filtered like the root.
    for (const holder of [root, ...walk(root, 'group')]) keepChildren(holder, each => !isNamed(each, gone));
    // Without shapes the whole drawing is unlinked from the slide. Otherwise it loses only the
    // links that no remaining picture uses: with `rId1` and `rId2` before and `rId2` after, `rId1`
    // goes.
    if (walk(root, 'shape').length === 0) parts.unlink(slide, new Set([id]));
    else parts.unlink(target, links.difference(linksOfPictures(root)));
  }
}

const shapesNamedIn = (markup: string): ReadonlySet<string> =>
  new Set(Array.from(markup.matchAll(/\sspid\s*=\s*["']([^"']+)["']/g), ([, name]) => name!));

const linksOfPictures = (root: LosslessNode): ReadonlySet<string> =>
  new Set(
    walk(root, 'imagedata').flatMap(data =>
      attributeEntries(data).flatMap(([name, value]) => (isLink(name) ? [value] : [])),
    ),
  );

/**
 * Points the pictures of these shapes at another part. The old links are collected before the
 * change and compared with those after it, so a picture that another shape still shows keeps its
 * relationship, and so does `id` if the drawing had it already.
 */
function repoint(parts: StagedParts, drawing: string, shapes: ReadonlySet<string>, picture: string): void {
  const root = parts.root(drawing);
  const id = parts.relate(drawing, 'image', picture);
  const links = linksOfPictures(root);
  for (const shape of walk(root, 'shape')) {
    if (!isNamed(shape, shapes)) continue;
    // A picture may carry both link attributes, and both must get the new id, or the old
    // relationship would still count as used.
    for (const data of walk(shape, 'imagedata'))
      for (const [name] of attributeEntries(data)) if (isLink(name)) setAttribute(data, name, id);
  }
  parts.unlink(drawing, links.difference(linksOfPictures(root)));
}
