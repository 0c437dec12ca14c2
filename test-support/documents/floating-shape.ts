// A filled rectangle that floats beside the text of a Word document.
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

const drawing = 'http://schemas.openxmlformats.org/drawingml/2006';
const wps = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';

/** The run that holds it. In points; its place counts from its paragraph. */
export function floatingShape(id: number, { x, y, width, height }: Box): string {
  // An inch has 914400 EMU and 72 points, so 10 points become 127000.
  const emu = (points: number) => points * emuPerPoint;
  // The anchor and the shape inside it each state a size; one string fills both, so they can't
  // disagree.
  const size = `cx="${emu(width)}" cy="${emu(height)}"`;
  // The offset in `a:xfrm` stays zero because the two `posOffset` values do the placing. With
  // `wrapNone` the text runs on as if nothing floated there. `id` also serves as `relativeHeight`,
  // so where two shapes overlap, the higher id lies in front.
  return `<w:r><w:drawing><wp:anchor xmlns:wp="${drawing}/wordprocessingDrawing" xmlns:a="${drawing}/main" xmlns:wps="${wps}" simplePos="0" relativeHeight="${id}" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/><wp:positionH relativeFrom="column"><wp:posOffset>${emu(x)}</wp:posOffset></wp:positionH><wp:positionV relativeFrom="paragraph"><wp:posOffset>${emu(y)}</wp:posOffset></wp:positionV><wp:extent ${size}/><wp:wrapNone/><wp:docPr id="${id}" name="Shape ${id}"/><wp:cNvGraphicFramePr/><a:graphic><a:graphicData uri="${wps}"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="4472C4"/></a:solidFill></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
}
