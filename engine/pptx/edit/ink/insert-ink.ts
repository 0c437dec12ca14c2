// Strokes of pens. A slide holds them twice: as ink, and for programs that can't read it as a shape of the same outline.

import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { parseHex } from '#drawing/colors/color-spaces.ts';
import { cssColor } from '#drawing/colors/color-text.ts';
import type { Point } from '#drawing/outlines/outline.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, identityOf, shapeProperties, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { insertFreeform } from '#pptx/edit/shapes/outlines/freeform.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship, nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { setPartXml } from '#pptx/stored/package/part-map.ts';
import { transformBox } from '#pptx/stored/shape-index/mirror-fallback.ts';

/** `pressure` is from 0 to 1, of pens that feel it. */
export interface InkPoint extends Point {
  readonly pressure?: number;
}

export interface Pen {
  /** Such as `#C00000`. */
  readonly color: string;
  readonly widthPt: number;
  /** What lies below shows through. */
  readonly highlights?: boolean;
}

/**
 * The slide is linked to its ink by the general type for custom XML. What the part holds is told
 * by its content type.
 */
const inkLink = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/customXml';
const namespaces = {
  mc: 'http://schemas.openxmlformats.org/markup-compatibility/2006',
  p14: 'http://schemas.microsoft.com/office/powerpoint/2010/main',
  /** Some programs know `p14` and draw no ink: only who knows this one, too, leaves the shape. */
  aink: 'http://schemas.microsoft.com/office/drawing/2016/ink',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};
/** Ink counts in thousandths of a centimeter. */
const emuPerCount = 360;

/** Adds strokes in front of all shapes; their points count in EMU of the slide. */
export function insertInk(
  scope: EditScope,
  part: string,
  asked: string | undefined,
  strokes: readonly (readonly InkPoint[])[],
  pen: Pen,
): void {
  const { color, widthPt, highlights } = pen;
  // Each stroke becomes an open path of straight lines. A stroke of a single point would have no
  // segment, so it gets one that is 360 EMU long: a tap at 1000, 500 leads to 1360, 500. With
  // round caps that shows as a dot. A stroke without points breaks here.
  const paths = strokes.map(([start, ...others]) => ({
    start: start!,
    closed: false,
    segments: (others.length > 0 ? others : [{ x: start!.x + emuPerCount, y: start!.y }]).map(
      to => ({ kind: 'line', to }) as const,
    ),
  }));
  // The half transparent color is for the shape alone. The ink gets the plain color and blends by
  // its brush properties.
  const seen = highlights ? cssColor({ rgb: parseHex(color)!, alpha: 0.5 }) : color;
  const outline = { color: seen, widthPt, lineCap: 'rnd', lineJoin: 'round' } as const;
  // The shape is made first because the rest builds on it: its id, its box and its markup all go
  // into the ink's element.
  const id = insertFreeform(scope, part, asked, paths, { fill: { type: 'none' }, outline });
  // The number is one less than the id, so id 5 gives `Ink 4`. The name is used for the shape and
  // the ink alike.
  const name = `Ink ${Number(id) - 1}`;
  editShape(scope, part, id, shape => {
    // Ink has no text, and its outline is set on the shape itself, so neither part is needed.
    removeChildren(shape, 'txBody', 'style');
    // No connector holds on to ink.
    removeChildren(first(shapeProperties(shape), 'custGeom')!, 'gdLst', 'cxnLst');
    setAttribute(identityOf(shape), 'name', name);
  });
  const { parts } = scope;
  const target = nextRelatedPartPath(parts, '/ppt/ink/ink.xml');
  setPartXml(parts, target, inkOf(strokes, pen));
  ensureContentTypeOverride(parts, target, 'application/inkml+xml');
  const link = addRelationship(parts, part, inkLink, target);
  // Runs last: it reads the shape as `editShape` left it and needs `link`, which exists only once
  // the ink part is stored.
  scope.rewrite(part, text => {
    const { frame } = shapeWithId(text, id);
    const { x, y, cx, cy } = transformBox(frame.xml)!;
    const identity = `<p14:cNvPr id="${id}" name="${name}"/><p14:cNvContentPartPr/><p14:nvPr/>`;
    // A level stroke has a height of 0, and an upright one a width of 0. Both sides are raised to
    // at least one count of ink, so a tap of 360 by 0 gets a box of 360 by 360.
    const place = `<p14:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${Math.max(cx, emuPerCount)}" cy="${Math.max(cy, emuPerCount)}"/></p14:xfrm>`;
    const ink = `<p:contentPart p14:bwMode="auto" xmlns:r="${namespaces.r}" r:id="${link}"><p14:nvContentPartPr>${identity}</p14:nvContentPartPr>${place}</p:contentPart>`;
    // `Requires` lists prefixes, so both must be declared where it stands. Programs that don't
    // know one of them take the fallback, which is the shape's markup unchanged.
    const both = `<mc:AlternateContent xmlns:mc="${namespaces.mc}"><mc:Choice xmlns:p14="${namespaces.p14}" xmlns:aink="${namespaces.aink}" Requires="p14 aink">${ink}</mc:Choice><mc:Fallback>${frame.xml}</mc:Fallback></mc:AlternateContent>`;
    // The pair goes exactly where the shape stood, which keeps its place in the stacking order.
    return text.slice(0, frame.start) + both + text.slice(frame.end);
  });
}

/** The pressure of a pen that is pressed as hard as it can be. */
const strongest = 32_767;

function inkOf(strokes: readonly (readonly InkPoint[])[], { color, widthPt, highlights }: Pen): string {
  // One point with a pressure is enough to write pressure for all strokes. A highlighter ignores
  // it.
  const feels = !highlights && strokes.flat().some(({ pressure }) => pressure !== undefined);
  // Points become centimeters, at 72 points to 2.54 cm: 3 pt gives 0.10583. `Number` drops
  // trailing zeros, so 72 pt is written as 2.54 and not 2.54000.
  const width = String(Number(((widthPt / 72) * 2.54).toFixed(5)));
  const properties = Object.entries({
    width,
    height: width,
    color,
    ...(highlights && { transparency: '0', tip: 'rectangle', rasterOp: 'maskPen' }),
    ...(!feels && { ignorePressure: '1' }),
  }).map(([name, value]) => {
    const unit = name === 'width' || name === 'height' ? ' units="cm"' : '';
    return `<inkml:brushProperty name="${name}" value="${escapeXml(value)}"${unit}/>`;
  });
  const channels = ['X', 'Y'];
  const format = channels.map(name => `<inkml:channel name="${name}" type="integer" units="cm"/>`);
  // The third channel is declared only when each point also gets a third value below. The two must
  // go together, or readers would split the numbers wrongly.
  if (feels) format.push(`<inkml:channel name="F" type="integer" max="${strongest}" units="dev"/>`);
  // 1000 counts to a centimeter match `emuPerCount`: a centimeter is 360,000 EMU, and 360,000 /
  // 360 is 1000. Change one and the other has to follow.
  const scale = channels.map(
    name => `<inkml:channelProperty channel="${name}" name="resolution" value="1000" units="1/cm"/>`,
  );
  const source = `<inkml:inkSource xml:id="inkSrc0"><inkml:traceFormat>${format.join('')}</inkml:traceFormat><inkml:channelProperties>${scale.join('')}</inkml:channelProperties></inkml:inkSource>`;
  // Whole numbers, as the channels are integers. An inch of 914,400 EMU becomes 2540.
  const count = (value: number) => Math.round(value / emuPerCount);
  const traces = strokes.map(points => {
    // A point without a pressure among others that have one counts as half pressed, 16384, so that
    // no point is short of a value. Without the channel nothing is added.
    const force = (pressure = 0.5) => (feels ? ` ${Math.round(pressure * strongest)}` : '');
    // Values are parted by spaces and points by commas. A point at 360,000 and 180,000 without
    // pressure reads `1000 500 16384` if the pen feels, else `1000 500`.
    const text = points.map(({ x, y, pressure }) => `${count(x)} ${count(y)}${force(pressure)}`).join(',');
    return `<inkml:trace contextRef="#ctx0" brushRef="#br0">${text}</inkml:trace>`;
  });
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<inkml:ink xmlns:inkml="http://www.w3.org/2003/InkML"><inkml:definitions><inkml:context xml:id="ctx0">${source}</inkml:context><inkml:brush xml:id="br0">${properties.join('')}</inkml:brush></inkml:definitions>${traces.join('')}</inkml:ink>`;
}
