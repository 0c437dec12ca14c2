// A line that looks drawn by hand needs the outline that was drawn for it: once a shape has a preset outline again, the
// line doesn't say so any longer.

import { sketchExtension } from '#drawing/sketch/line-sketch.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import type { Splice } from '#pptx/stored/markup/splice.ts';

export function straightLines(slide: NativeElement | undefined): Splice[] {
  if (!slide?.xml.includes(sketchExtension)) return [];
  return elementsNamed(slide, 'spPr').flatMap(properties => {
    if (!childNamed(properties, 'prstGeom') || childNamed(properties, 'custGeom')) return [];
    const list = childNamed(childNamed(properties, 'ln'), 'extLst');
    const sketch = list?.children.find(each => plainAttribute(each, 'uri') === sketchExtension);
    if (!list || !sketch) return [];
    const gone = list.children.length === 1 ? list : sketch;
    return [{ start: gone.start, end: gone.end, text: '' }];
  });
}
