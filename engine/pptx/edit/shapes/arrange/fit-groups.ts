// Groups are as large as what they hold, also after a single member was moved, reshaped or deleted.
import { walk } from '#core/lossless/find.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { groupsAround, idOf, rewrittenElement, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { patchNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import { refitGroups } from '#shapes/place/grouping.ts';

/** Fits the groups around a shape; nothing else on the slide changes its place. */
export function fitGroupsAround(scope: EditScope, part: string, id: string): void {
  const text = scope.text(part);
  const group = groupsAround(text, shapeWithId(text, scope.shapeId(part, id))).at(-1);
  if (group) fitGroups(scope, part, group.id);
}

/** Fits a group and those around it. */
export function fitGroups(scope: EditScope, part: string, id: string): void {
  scope.rewrite(part, text => {
    const group = shapeWithId(text, id);
    const [outermost, ...others] = [...groupsAround(text, group), group];
    const inner = new Set(others.map(each => each.id));
    return patchNativeShape(text, outermost!, xml =>
      rewrittenElement(xml, whole =>
        refitGroups([whole, ...walk(whole, 'grpSp').filter(each => inner.has(idOf(each)))]),
      ),
    );
  });
}
