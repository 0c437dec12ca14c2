// Motion paths that stay where they are on the slide while their shapes are moved. A path is stored as it lies from the
// middle of its shape: whatever an edit does to that, the path goes the other way.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type PathPoint, shiftedPath } from '#pptx/animations/paths/motion-path.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { readSlideShapes } from '#pptx/edit/shapes/shape-view.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { emuPerPoint } from '#types/units.ts';

/** The middles of shapes by their ids, in shares of the slide. */
type Middles = ReadonlyMap<string, PathPoint>;

const lockedMark = /\spathEditMode\s*=\s*["']fixed["']/;

function middlesOn(scope: EditScope, slide: string): Middles {
  const size = getSlideSize(scope.builder);
  if (!size) return new Map();
  const [width, height] = [size.widthEmu / emuPerPoint, size.heightEmu / emuPerPoint];
  return new Map(
    readSlideShapes(scope.parts, slide, scope.text(slide)).map(shape => [
      String(shape.id),
      { x: (shape.left + shape.width / 2) / width, y: (shape.top + shape.height / 2) / height },
    ]),
  );
}

/** Where shapes stand before an operation, on the slides with locked paths that it may change. */
export function beforeOperation(scope: EditScope, operation: OperationHead): ReadonlyMap<string, Middles> {
  const slides = scope.builder.getSlidePartPaths();
  const own = operation.target ? scope.part(operation.target.partPath) : slides[operation.slideIndex];
  const changed = operation.type === 'presentation.slideSize' ? slides : slides.filter(each => each === own);
  const locked = changed.filter(slide => lockedMark.test(getPartXml(scope.parts, slide) ?? ''));
  return new Map(locked.map(slide => [slide, middlesOn(scope, slide)]));
}

export function keepLockedPaths(scope: EditScope, before: ReadonlyMap<string, Middles>): void {
  for (const [slide, middles] of before) {
    if (!lockedMark.test(getPartXml(scope.parts, slide) ?? '')) continue;
    const after = middlesOn(scope, slide);
    const moved = (id: string): PathPoint | undefined => {
      const [from, to] = [middles.get(id), after.get(id)];
      const by = from && to && { x: from.x - to.x, y: from.y - to.y };
      return by && Math.hypot(by.x, by.y) > 1e-6 ? by : undefined;
    };
    if ([...after.keys()].some(moved)) editPart(scope, slide, root => shiftLocked(root, moved));
  }
}

function shiftLocked(slide: LosslessNode, moved: (id: string) => PathPoint | undefined): void {
  for (const motion of walk(slide, 'animMotion')) {
    const by = moved(attribute(walk(motion, 'spTgt')[0], 'spid') ?? '');
    if (!by || attribute(motion, 'pathEditMode') !== 'fixed') continue;
    const path = shiftedPath(attribute(motion, 'path') ?? '', by);
    if (path) setAttribute(motion, 'path', path);
  }
}
