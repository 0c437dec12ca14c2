import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { writeFormat } from '#shapes/format/write-format.ts';

/** A picture, a shape with or without text, or a line. */
export interface ShapeMarkup {
  readonly id: number;
  readonly look: FormatChange;
  /** English metric units. */
  readonly x?: number;
  readonly y?: number;
  readonly cx: number;
  readonly cy: number;
  /** The relationship that leads to the picture that it shows. */
  readonly picture?: string | undefined;
  /** Its text, as `wps:txbx` or `wps:linkedTxbx`. */
  readonly text?: string;
}

const flipped = (name: string, isFlipped: boolean | undefined) => (isFlipped ? ` ${name}="1"` : '');

/** `isMember` for one that stands in a group, which names it itself. */
export function shapeXml(shape: ShapeMarkup, isMember = false): string {
  const { id, look, x = 0, y = 0, cx, cy, picture, text = '' } = shape;
  const { rotation = 0, flipH, flipV, name: _, altText: __, hidden: ___, ...paint } = look;
  const turn = rotation ? ` rot="${Math.round(rotation * 60000)}"` : '';
  const frame = `<a:xfrm${turn}${flipped('flipH', flipH)}${flipped('flipV', flipV)}><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;
  const named = `id="${id}" name="Object ${id}"`;
  const markup = picture
    ? `<pic:pic><pic:nvPicPr><pic:cNvPr ${named}/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="${picture}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr>${frame}</pic:spPr></pic:pic>`
    : `<wps:wsp>${isMember ? `<wps:cNvPr ${named}/>` : ''}<wps:cNvSpPr${text ? ' txBox="1"' : ''}/><wps:spPr>${frame}</wps:spPr><wps:bodyPr/></wps:wsp>`;
  const object = parseElement(markup);
  writeFormat(object, paint);
  // The text is long, and needs no reading.
  return text ? serialize(object).replace('<wps:bodyPr', () => `${text}<wps:bodyPr`) : serialize(object);
}

/** Shapes and pictures in a group of that size. */
export function groupXml(members: readonly ShapeMarkup[], cx: number, cy: number): string {
  const frame = `<a:off x="0" y="0"/><a:ext cx="${cx}" cy="${cy}"/><a:chOff x="0" y="0"/><a:chExt cx="${cx}" cy="${cy}"/>`;
  const shapes = members.map(member => shapeXml(member, true)).join('');
  return `<wpg:wgp><wpg:cNvGrpSpPr/><wpg:grpSpPr><a:xfrm>${frame}</a:xfrm></wpg:grpSpPr>${shapes}</wpg:wgp>`;
}
