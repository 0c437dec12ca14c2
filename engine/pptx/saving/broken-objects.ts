// Replaces embedded objects that programs refuse by the pictures that were stored beside them.
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import type { Splice } from '#pptx/stored/markup/splice.ts';

/** The objects of a charting add-in, which lose their drawing when other programs copy their slide. */
const addInObject = 'TCLayout.';

/**
 * The changes that put each object's picture in its place, where the object asks for a drawing that the slide doesn't
 * have. An object without a picture goes: it would show nothing, and have the file repaired on opening.
 */
export function brokenObjects(slide: NativeElement | undefined): Splice[] {
  if (!slide?.xml.includes(addInObject) || elementsNamed(slide, 'legacyDrawing').length > 0) return [];
  return elementsNamed(slide, 'graphicFrame').flatMap(frame => {
    const alternatives = elementsNamed(frame, 'AlternateContent')[0];
    const choice = childNamed(alternatives, 'Choice');
    const object = elementsNamed(choice, 'oleObj')[0];
    const needsDrawing = plainAttribute(choice, 'Requires')?.split(/\s+/).includes('v');
    const isBroken =
      needsDrawing &&
      plainAttribute(object, 'progId')?.startsWith(addInObject) &&
      plainAttribute(object, 'spid') === undefined;
    if (!isBroken) return [];
    const picture = elementsNamed(childNamed(alternatives, 'Fallback'), 'pic')[0];
    return [{ start: frame.start, end: frame.end, text: picture?.xml ?? '' }];
  });
}
