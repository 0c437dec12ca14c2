import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { writeFormat } from '#shapes/format/write-format.ts';
import type { Frame } from './anchors.ts';

export interface ObjectMarkup {
  readonly id: number;
  readonly look: FormatChange;
  /** Before it is turned, in the units around it. */
  readonly frame: Frame;
  /** What a click does, as an element. */
  readonly click?: string;
}

const whole = Math.round;

function transform({ look, frame }: ObjectMarkup, inner = ''): string {
  const { rotation = 0, flipH, flipV } = look;
  const turn = rotation ? ` rot="${whole(rotation * 60_000)}"` : '';
  const flips = `${flipH ? ' flipH="1"' : ''}${flipV ? ' flipV="1"' : ''}`;
  return `<a:xfrm${turn}${flips}><a:off x="${whole(frame.x)}" y="${whole(frame.y)}"/><a:ext cx="${whole(frame.cx)}" cy="${whole(frame.cy)}"/>${inner}</a:xfrm>`;
}

/** Objects without a name are called by what they are, with their number. */
const identity = ({ id, look, click = '' }: ObjectMarkup, kind: string) =>
  `<xdr:cNvPr id="${id}" name="${escapeXml(look.name ?? `${kind} ${id - 1}`)}">${click}</xdr:cNvPr>`;

const form = '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>';

function written(markup: string, { look }: ObjectMarkup): string {
  const { rotation: _, flipH: __, flipV: ___, name: ____, ...paint } = look;
  const object = parseElement(markup);
  writeFormat(object, paint);
  return serialize(object);
}

/** `text` holds its paragraphs. */
export function shapeMarkup(object: ObjectMarkup, text: string, isTextBox: boolean): string {
  const body = text ? '<xdr:txBody><a:bodyPr/><a:lstStyle/><a:p/></xdr:txBody>' : '';
  const markup = written(
    `<xdr:sp macro="" textlink=""><xdr:nvSpPr>${identity(object, isTextBox ? 'TextBox' : 'Shape')}<xdr:cNvSpPr${isTextBox ? ' txBox="1"' : ''}/></xdr:nvSpPr><xdr:spPr>${transform(object)}${form}</xdr:spPr>${body}</xdr:sp>`,
    object,
  );
  return markup.replace('<a:p/>', () => text);
}

export const lineMarkup = (object: ObjectMarkup): string =>
  written(
    `<xdr:cxnSp macro=""><xdr:nvCxnSpPr>${identity(object, 'Line')}<xdr:cNvCxnSpPr/></xdr:nvCxnSpPr><xdr:spPr>${transform(object)}${form}</xdr:spPr></xdr:cxnSp>`,
    object,
  );

/** `picture` is the id of the relationship that leads to it. */
export const pictureMarkup = (object: ObjectMarkup, picture: string): string =>
  written(
    `<xdr:pic><xdr:nvPicPr>${identity(object, 'Picture')}<xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="${picture}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill><xdr:spPr>${transform(object)}${form}</xdr:spPr></xdr:pic>`,
    object,
  );

/** `space` is the frame in whose units the members lie. */
export function groupMarkup(object: ObjectMarkup, space: Frame, members: string): string {
  const inner = `<a:chOff x="${whole(space.x)}" y="${whole(space.y)}"/><a:chExt cx="${whole(space.cx)}" cy="${whole(space.cy)}"/>`;
  return `<xdr:grpSp><xdr:nvGrpSpPr>${identity(object, 'Group')}<xdr:cNvGrpSpPr/></xdr:nvGrpSpPr><xdr:grpSpPr>${transform(object, inner)}</xdr:grpSpPr>${members}</xdr:grpSp>`;
}

/** `chart` is the id of the relationship that leads to it. */
export const chartMarkup = (object: ObjectMarkup, chart: string): string =>
  `<xdr:graphicFrame macro=""><xdr:nvGraphicFramePr>${identity(object, 'Chart')}<xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></xdr:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" r:id="${chart}"/></a:graphicData></a:graphic></xdr:graphicFrame>`;
