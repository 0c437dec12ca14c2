// Drawings (SVG) stand on slides beside a picture of themselves, which programs show that can't draw them.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { blipElement } from '#drawing/write/fill.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';

/** From the file of a drawing to a PNG file; nothing where it can't be drawn. */
export type DrawPicture = (drawing: Uint8Array) => Promise<Uint8Array | undefined>;

/** Gives the drawings of a slide their pictures where they have none, and tells whether it changed anything. */
export async function addStandIns(builder: PptxBuilder, slide: string, draw: DrawPicture): Promise<boolean> {
  const { parts } = builder;
  const drawings = new Map(
    partRelationships(parts, slide)
      .filter(({ target, external }) => !external && /\.svg$/i.test(target))
      .map(({ id, target }) => [id, resolveRelationshipTarget(slide, target)]),
  );
  if (drawings.size === 0) return false;
  const tree = parseLossless(builder.getPartXml(slide) ?? '');
  let isChanged = false;
  for (const blip of walk(tree, 'blip')) {
    const id = drawingWithoutPicture(blip, drawings);
    const bytes = id === undefined ? undefined : parts.get(drawings.get(id)!);
    const png = bytes && (await draw(bytes));
    if (!id || !png) continue;
    const picture = { bytes: png, extension: 'png', contentType: 'image/png' };
    if (!walk(blip, 'svgBlip')[0]) setChild(blip, first(blipElement(undefined, id), 'extLst')!);
    setAttribute(blip, 'r:embed', addMediaPart(parts, slide, picture, { shareIdentical: true }));
    isChanged = true;
  }
  if (isChanged) builder.setPartXml(slide, serialize(tree));
  return isChanged;
}

/** The relationship of a drawing that stands alone, in its own place or in that of its picture. */
function drawingWithoutPicture(
  blip: LosslessNode,
  drawings: ReadonlyMap<string, string>,
): string | undefined {
  const picture = attribute(blip, 'embed');
  if (picture && !drawings.has(picture)) return undefined;
  const id = attribute(walk(blip, 'svgBlip')[0], 'embed') ?? picture;
  return id !== undefined && drawings.has(id) ? id : undefined;
}
