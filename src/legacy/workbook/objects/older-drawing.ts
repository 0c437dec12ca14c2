// The older markup of shapes beside a sheet, which new workbooks still have for notes and for objects of other programs.
import { attributes, attributeText, pictureType } from '#legacy/shared/markup.ts';
import { noteType } from '#xlsx/edit/notes/note-drawing.ts';
import { type Anchor, emuPerPixel, type Frame } from './anchors.ts';

/** Each sheet counts its shapes in blocks of that size, which no other sheet uses. */
export const shapesInBlock = 1024;

/** `block` is the first one of the sheet. */
export function olderDrawing(shapes: readonly string[], block: number): string {
  const blocks = Array.from(
    { length: Math.ceil((shapes.length + 1) / shapesInBlock) },
    (_, index) => block + index,
  );
  const layout = `<o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="${blocks.join(',')}"/></o:shapelayout>`;
  const types = noteType.markup.replace(/ xmlns:\w+="\w*"/g, '') + pictureType;
  return `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel">${layout}${types}${shapes.join('')}</xml>`;
}

/** The cells under the corners, with pixels. */
export const anchorText = ({ from, to }: Anchor): string =>
  [from, to].flatMap(({ col, colOff, row, rowOff }) => [col, pixels(colOff), row, pixels(rowOff)]).join(', ');

const pixels = (emu: number) => Math.round(emu / emuPerPixel);

/** `id` is the number of the shape: later ones lie above. */
export function placeStyle({ x, y, cx, cy }: Frame, id: number): string {
  const points = (emu: number) => `${Math.round(emu / 127) / 100}pt`;
  return `position:absolute;margin-left:${points(x)};margin-top:${points(y)};width:${points(cx)};height:${points(cy)};z-index:${id % shapesInBlock}`;
}

export interface ObjectPicture {
  readonly anchor: Anchor;
  readonly frame: Frame;
  readonly name: string | undefined;
  readonly isFilled: boolean;
  readonly isLined: boolean;
}

/** The picture of an object that another program made; `picture` is the id of the relationship that leads to it. */
export function objectPicture(
  { anchor, frame, name, isFilled, isLined }: ObjectPicture,
  picture: string,
  id: number,
): string {
  const look = attributes({
    alt: name && attributeText(name),
    filled: isFilled && 't',
    stroked: isLined && 't',
  });
  const keeps = {
    twoCell: '',
    oneCell: '<x:SizeWithCells/>',
    absolute: '<x:MoveWithCells/><x:SizeWithCells/>',
  };
  return `<v:shape id="_x0000_s${id}" type="#_x0000_t75" style="${placeStyle(frame, id)}"${look} o:insetmode="auto"><v:imagedata o:relid="${picture}" o:title=""/><x:ClientData ObjectType="Pict">${keeps[anchor.editAs]}<x:Anchor>${anchorText(anchor)}</x:Anchor><x:CF>Pict</x:CF><x:AutoPict/></x:ClientData></v:shape>`;
}
