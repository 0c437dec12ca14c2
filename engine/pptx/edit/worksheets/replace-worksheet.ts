// Gives a worksheet on a slide its workbook back after it was edited, with the picture of what it shows now.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { getSlideSize, type SlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, identityOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { showInOlderDrawings } from '#pptx/stored/drawing/older-drawings.ts';
import { linkElement } from '#pptx/stored/links/range-labels.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { storePreview, storeWorkbook, type WorksheetContent } from './worksheet-content.ts';
import { previewPicture, worksheetProgram } from './worksheet-frame.ts';

/** `emu` turns the lengths of the operation into those of the file. */
export function replaceWorksheet(
  scope: EditScope,
  slide: string,
  frameId: string,
  content: WorksheetContent,
  emu: (length: number) => number,
): void {
  const before = scope.text(slide);
  const stored = parseElement(shapeWithId(before, scope.shapeId(slide, frameId)).frame.xml);
  const drawn = worksheetsIn(stored).flatMap(each => attribute(each, 'spid') ?? []);
  const workbook = storeWorkbook(scope, slide, content);
  const preview = storePreview(scope, slide, content);
  if (drawn.length > 0)
    changeDeckParts(scope.parts, parts =>
      showInOlderDrawings(parts, slide.slice(1), new Set(drawn), preview),
    );
  const size = { width: emu(content.width), height: emu(content.height) };
  const slideSize = getSlideSize(scope.builder);
  editShape(scope, slide, frameId, frame => {
    resize(frame, size, slideSize);
    for (const object of worksheetsIn(frame)) {
      setAttribute(object, 'r:id', workbook);
      setAttribute(object, 'imgW', String(size.width));
      setAttribute(object, 'imgH', String(size.height));
      const link = first(object, 'link');
      if (link && content.labels)
        object.children.splice(object.children.indexOf(link), 1, linkElement(content.labels));
    }
    showPreview(frame, preview);
  });
  releaseDeletedShapeRelationships(scope.parts, slide, before, scope.text(slide));
}

/** A frame names its object twice, for older programs and for newer ones. */
function worksheetsIn(frame: LosslessNode): readonly LosslessNode[] {
  const objects = [...walk(frame, 'oleObj')];
  const isWorksheet = (object: LosslessNode) =>
    attribute(object, 'progId') === worksheetProgram && attribute(object, 'id') !== undefined;
  if (objects.length === 0 || !objects.every(isWorksheet))
    throw new Error('Workbook replacement requires an embedded Excel worksheet object');
  return objects;
}

/**
 * What the frame shows stays as large as it was: more cells make a larger frame. One that lay within the slide stays there,
 * and shows them smaller where they would need more room.
 */
function resize(
  frame: LosslessNode,
  size: { readonly width: number; readonly height: number },
  slideSize: SlideSize | undefined,
): void {
  const place = first(frame, 'xfrm');
  const extent = first(place, 'ext');
  const [object] = worksheetsIn(frame);
  if (!extent || !object) return;
  const length = (node: LosslessNode | undefined, name: string) => Number(attribute(node, name));
  const grown = (side: string, own: string, to: number, end = 0) => {
    const before = length(extent, `c${side}`);
    const scale = before / length(object, own);
    const next = to * (Number.isFinite(scale) && scale > 0 ? scale : 1);
    const room = end - length(first(place, 'off'), side);
    return { next, fit: before <= room && next > room ? room / next : 1 };
  };
  const across = grown('x', 'imgW', size.width, slideSize?.widthEmu);
  const down = grown('y', 'imgH', size.height, slideSize?.heightEmu);
  const fit = Math.min(across.fit, down.fit);
  setAttribute(extent, 'cx', String(Math.round(across.next * fit)));
  setAttribute(extent, 'cy', String(Math.round(down.next * fit)));
}

/** Older files have the picture only in the slide's older drawing. */
function showPreview(frame: LosslessNode, preview: string): void {
  const blips = walk(frame, 'blip');
  for (const blip of blips) setAttribute(blip, 'r:embed', preview);
  const [place, identity, [object]] = [first(frame, 'xfrm'), identityOf(frame), worksheetsIn(frame)];
  if (blips.length > 0 || !place || !object) return;
  const length = (child: string, name: string) => Number(attribute(first(place, child), name) ?? 0);
  const picture = previewPicture({
    id: attribute(identity, 'id') ?? '',
    name: attribute(identity, 'name') ?? '',
    left: length('off', 'x'),
    top: length('off', 'y'),
    width: length('ext', 'cx'),
    height: length('ext', 'cy'),
    preview,
  });
  opened(object).children.push(picture);
}
