// Pictures in the markup of drawings.
import type { InlinePicture } from '#legacy/word/read/inline-pictures.ts';
import { attributeText } from './markup.ts';

const pictureNamespace = 'http://schemas.openxmlformats.org/drawingml/2006/picture';

/** `link` is the id of the relationship that leads to the picture, `id` the drawing's own number. */
export function inlineXml({ cx, cy, crop, altText }: InlinePicture, id: number, link: string): string {
  // Without alternative text the attribute is left out altogether, not written empty.
  const described = altText ? ` descr="${attributeText(altText)}"` : '';
  const name = `id="${id}" name="Picture ${id}"`;
  // Crop parts are fractions, written in thousandths of a percent: 0.25 becomes 25000. The keys of
  // `crop` serve as attribute names as they are. Sides that are 0 drop out, and if none is left,
  // `a:srcRect` is not written.
  const cut = Object.entries(crop)
    .filter(([, part]) => part !== 0)
    .map(([side, part]) => ` ${side}="${Math.round(part * 100000)}"`)
    .join('');
  // The size is given twice, for the space in the line and for the shape itself, and both must
  // agree.
  return [
    `<w:drawing><wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent cx="${cx}" cy="${cy}"/>`,
    `<wp:docPr ${name}${described}/><a:graphic><a:graphicData uri="${pictureNamespace}"><pic:pic>`,
    `<pic:nvPicPr><pic:cNvPr ${name}/><pic:cNvPicPr/></pic:nvPicPr>`,
    `<pic:blipFill><a:blip r:embed="${link}"/>${cut && `<a:srcRect${cut}/>`}<a:stretch><a:fillRect/></a:stretch></pic:blipFill>`,
    `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm>`,
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr>',
    '</pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing>',
  ].join('');
}
