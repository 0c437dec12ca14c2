// The shapes that stand side by side in a slide's shape tree or in one of its groups.
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

/** What holds a shape: its group, or the slide's shape tree. */
export function containerOf(text: string, shape: ShapeOwner): NativeElement {
  const { start, end } = spanOf(shape);
  const groups = nativeShapes(text).filter(
    ({ frame }) => isElement(frame, 'p', 'grpSp') && frame.start < start && frame.end >= end,
  );
  return groups.at(-1)?.frame ?? nativeShapeTree(text)!;
}

/** The shapes directly in a container, back to front. */
export function siblingsIn(text: string, container: NativeElement): ShapeOwner[] {
  const starts = new Set(container.children.map(child => child.start));
  return nativeShapes(text).filter(shape => starts.has(spanOf(shape).start));
}
