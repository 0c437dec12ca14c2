// Brings the numbers that slides show of themselves in line with their order, for programs that don't count anew.
import { plainAttribute } from '#pptx/building/find-elements.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';

/** Writes each slide's number into its fields, and into those of its notes page. */
export function cacheDeckSlideNumbers(builder: PptxBuilder): void {
  const first = Number(plainAttribute(rootElement(builder.getPresentationXml()), 'firstSlideNum') ?? 1);
  for (const [index, slide] of builder.getSlidePartPaths().entries()) {
    if (!builder.parts.has(slide)) continue;
    for (const part of [slide, linkedPart(builder.parts, slide, 'notesSlide')]) {
      if (part !== undefined) cacheSlideNumber(builder, part, first + index);
    }
  }
}

/** Writes a number into the slide number fields of a part; a part that can't be read stays as it is. */
function cacheSlideNumber(builder: PptxBuilder, part: string, number: number): void {
  const text = builder.getPartXml(part);
  if (!text?.includes('slidenum')) return;
  let root: NativeElement;
  try {
    root = rootElement(text);
  } catch {
    return;
  }
  const next = spliced(text, numberSplices(root, String(number)));
  if (next !== text) builder.setPartXml(part, next);
}

function numberSplices(element: NativeElement, number: string): Splice[] {
  if (element.localName !== 'fld') return element.children.flatMap(each => numberSplices(each, number));
  const content = element.children.find(each => each.localName === 't');
  const isNumber = plainAttribute(element, 'type') === 'slidenum';
  if (!isNumber || content === undefined || content.closingStart === content.end) return [];
  return [{ start: content.openingEnd, end: content.closingStart, text: number }];
}
