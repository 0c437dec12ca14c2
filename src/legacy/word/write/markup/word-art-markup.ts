// Words drawn as shapes, in the older markup of drawings: programs of today write theirs so, too, where a document is to
// open in older ones, and know watermarks by it.
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { clickOf } from '#legacy/art/click.ts';
import type { ArtShape } from '#legacy/art/shape.ts';
import type { WordArt } from '#legacy/art/word-art.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import { olderGradient } from '#shapes/older/gradients.ts';
import { olderTurn } from '#shapes/older/turn.ts';
import { emuPerPoint } from '#types/units.ts';
import { olderPlace } from './older-place.ts';
import type { Floating } from './placement.ts';
import type { ShapeMarkup } from './shape-markup.ts';

/** The words fill their box from one line to the other. */
const typeXml = (type: number): string =>
  `<v:shapetype id="_x0000_t${type}" coordsize="21600,21600" o:spt="${type}" path="m0,0l21600,0m0,21600l21600,21600e"><v:path textpathok="t" o:connecttype="rect"/><v:textpath on="t" fitshape="t"/></v:shapetype>`;

/** `floating` tells where it lies beside the text; without it, it stands in the line. */
export function wordArtXml(
  old: ArtShape,
  art: WordArt,
  { id, look, cx, cy }: ShapeMarkup,
  floating?: Floating,
): string {
  const { type } = old;
  const turn = olderTurn({
    rotation: look.rotation ?? 0,
    flipH: look.flipH === true,
    flipV: look.flipV === true,
  });
  const points = (emu: number) => `${Number((emu / emuPerPoint).toFixed(2))}pt`;
  const style = [
    ...(floating ? olderPlace(floating) : []),
    `width:${points(cx)}`,
    `height:${points(cy)}`,
    ...Object.entries(turn).flatMap(([name, value]) => (value ? [`${name}:${value}`] : [])),
  ].join(';');
  const { text, font, size, bold, italic } = art;
  const letters = [
    `font-family:"${font}"`,
    `font-size:${size}pt`,
    ...(bold ? ['font-weight:bold'] : []),
    ...(italic ? ['font-style:italic'] : []),
  ].join(';');
  return [
    `<w:pict>${typeXml(type)}<v:shape id="${attributeText(look.name ?? `WordArt${id}`)}" o:spid="_x0000_s${2048 + id}"`,
    ` type="#_x0000_t${type}" style="${style}"${linkOf(old)}${handlesOf(art)}${fillOf(look.fill)}${lineOf(look.outline)}>`,
    `${fillDetails(look.fill)}<v:textpath style="${attributeText(letters)}" string="${attributeText(text)}"/></v:shape></w:pict>`,
  ].join('');
}

function linkOf(old: ArtShape): string {
  const { address, tip } = clickOf(old) ?? {};
  return attributes({ href: address && attributeText(address), title: tip && attributeText(tip) });
}

function handlesOf({ handles }: WordArt): string {
  const stated = handles.join(',').replace(/,+$/, '');
  return stated && ` adj="${stated}"`;
}

const plainColor = (color: string | undefined) => color?.split('|')[0];

function fillOf(fill: Fill | null | undefined): string {
  if (fill?.type === 'none') return ' filled="f"';
  // This markup has no pictures in letters; without a color they would be white.
  if (fill?.type === 'picture') return ' fillcolor="gray"';
  const color = plainColor(fill?.color ?? fill?.gradientStops?.[0]?.color);
  return color ? ` fillcolor="${color}"` : '';
}

/** How solid the fill is, and the color to which it runs. */
function fillDetails(fill: Fill | null | undefined): string {
  if (!fill) return '';
  const share = /\|alpha=(\d+)/.exec(fill.color ?? '')?.[1];
  const last = plainColor(fill.gradientStops?.at(-1)?.color);
  const details = Object.entries({
    ...(share !== undefined && { opacity: String(Number(share) / 100_000) }),
    ...(last && olderGradient(fill, last)),
  });
  return details.length === 0
    ? ''
    : `<v:fill${details.map(([name, value]) => ` ${name}="${value}"`).join('')}/>`;
}

function lineOf(line: { readonly [Key in keyof Outline]?: Outline[Key] | null } | null | undefined): string {
  if (!line || line.none) return ' stroked="f"';
  return ` strokecolor="${plainColor(line.color ?? '#000000')}" strokeweight="${line.widthPt ?? 0.75}pt"`;
}
