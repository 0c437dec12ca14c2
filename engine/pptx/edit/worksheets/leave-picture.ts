// Leaves only the picture of an object that comes from another file or program.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { identityOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { drawnPicture } from '#pptx/stored/drawing/older-drawings.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export function leavePicture(scope: EditScope, slide: string, shapeId: string): void {
  const owner = shapeWithId(scope.text(slide), scope.shapeId(slide, shapeId));
  const frame = parseElement(owner.frame.xml);
  const [object] = walk(frame, 'oleObj');
  if (!object) throw new Error('Only an object from another program can become its picture');
  const [shown] = walk(frame, 'blipFill');
  const older = attribute(object, 'spid');
  const image = shown ?? (older && olderFill(scope, slide, older));
  if (!image) throw new UserFacingError(tr('The file keeps no picture of this object.'));
  // Its picture may have brought a relationship.
  const before = scope.text(slide);
  const gap = spanOf(shapeWithId(before, scope.shapeId(slide, shapeId)));
  const made = serialize(pictureOf(frame, image));
  const after = spliced(before, [
    { ...gap, text: scopeNativeFragment(made, nativeShapeTree(before)!.namespaces) },
  ]);
  scope.write(slide, before, after);
  releaseDeletedShapeRelationships(scope.parts, slide, before.slice(gap.start, gap.end), after);
}

function olderFill(scope: EditScope, slide: string, shape: string): LosslessNode | undefined {
  const image = changeDeckParts(scope.parts, parts => {
    const picture = drawnPicture(parts, slide.slice(1), shape);
    return picture && parts.relate(slide.slice(1), 'image', picture);
  });
  return image === undefined
    ? undefined
    : create('p:blipFill', {}, [
        create('a:blip', { 'r:embed': image }),
        create('a:stretch', {}, [create('a:fillRect')]),
      ]);
}

/** What stands in place of an object's frame and shows its `image`. */
export function pictureOf(frame: LosslessNode, image: LosslessNode): LosslessNode {
  const placeholder = placeholderOf(frame);
  const place = first(frame, 'xfrm')!;
  return create('p:pic', {}, [
    create('p:nvPicPr', {}, [
      cloneTree(identityOf(frame)),
      create('p:cNvPicPr', {}, [
        create('a:picLocks', { ...(placeholder && { noGrp: 1 }), noChangeAspect: 1 }),
      ]),
      create('p:nvPr', {}, placeholder ? [cloneTree(placeholder)] : []),
    ]),
    cloneTree(image),
    create('p:spPr', {}, [
      create('a:xfrm', {}, place.children.filter(each => typeof each !== 'string').map(cloneTree)),
      create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
    ]),
  ]);
}
