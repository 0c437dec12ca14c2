// Objects of other programs, which a picture in the line or beside the text stands for.
import { attributes, attributeText, pictureType } from '#legacy/shared/markup.ts';
import { emuPerPoint } from '#types/units.ts';
import { olderPlace, olderWrap } from './older-place.ts';
import type { Floating } from './placement.ts';
import type { ShapeMarkup } from './shape-markup.ts';

interface WrittenObject {
  readonly isIcon: boolean;
  readonly program: string;
  /** The id of the relationship to what it holds. */
  readonly content: string;
}

/** `floating` tells where it lies beside the text; without it, it stands in the line. */
export function objectXml(
  { id, look, cx, cy, picture }: ShapeMarkup,
  { isIcon, program, content }: WrittenObject,
  floating?: Floating,
): string {
  const points = (emu: number) => `${Number((emu / emuPerPoint).toFixed(2))}pt`;
  const twips = (emu: number) => Math.round((emu / emuPerPoint) * 20);
  const shape = `_x0000_i${1024 + id}`;
  const { left, top, right, bottom } = look.imageCrop ?? {};
  const shown = attributes({
    'r:id': picture,
    'o:title': '',
    cropleft: left || undefined,
    croptop: top || undefined,
    cropright: right || undefined,
    cropbottom: bottom || undefined,
  });
  const object = attributes({
    Type: 'Embed',
    ProgID: attributeText(program),
    ShapeID: shape,
    DrawAspect: isIcon ? 'Icon' : 'Content',
    ObjectID: `_${1_000_000_000 + id}`,
    'r:id': content,
  });
  const size = `width:${points(cx)};height:${points(cy)}`;
  const style = floating ? [...olderPlace(floating), size].join(';') : size;
  const alt = look.altText ? ` alt="${attributeText(look.altText)}"` : '';
  return [
    `<w:object w:dxaOrig="${twips(cx)}" w:dyaOrig="${twips(cy)}">${pictureType}`,
    `<v:shape id="${shape}" type="#_x0000_t75"${alt} style="${style}" o:ole="">`,
    `<v:imagedata${shown}/>${floating ? olderWrap(floating) : ''}</v:shape><o:OLEObject${object}/></w:object>`,
  ].join('');
}
