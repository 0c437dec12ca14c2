// Embedded objects as other programs write them: once with the slide's older drawing for a picture, once with a picture of
// its own for programs that don't know such drawings.
import { childNamed, elementsNamed } from '#pptx/building/find-elements.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';

const objectGraphic = '2006/ole';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** The changes that write objects so which stand alone with their picture. */
export function bareObjects(slide: NativeElement | undefined): Splice[] {
  if (!slide?.xml.includes(objectGraphic)) return [];
  return elementsNamed(slide, 'graphicData').flatMap(data => {
    const object = childNamed(data, 'oleObj');
    const picture = elementsNamed(object, 'pic')[0];
    if (!object || !picture) return [];
    const { start, end } = object;
    const plain = spliced(object.xml, [{ start: picture.start - start, end: picture.end - start, text: '' }]);
    const choice = `<mc:Choice xmlns:v="urn:schemas-microsoft-com:vml" Requires="v">${plain}</mc:Choice>`;
    const fallback = `<mc:Fallback>${patchXmlAttribute(object.xml, 'spid', null)}</mc:Fallback>`;
    const text = `<mc:AlternateContent xmlns:mc="${compatibility}">${choice}${fallback}</mc:AlternateContent>`;
    return [{ start, end, text }];
  });
}
