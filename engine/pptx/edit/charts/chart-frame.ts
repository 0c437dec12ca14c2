// The frame by which a slide shows a chart, and the part behind it.
import { type ChartLink, chartGraphic, olderText, reframe, withFallback } from '#charts/create/chart-part.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { copyOwnParts } from '#pptx/building/part-graph.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, identityOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';

/**
 * The numbers go into `a:off` and `a:ext` as they are, so they have to be whole EMU already: an
 * inch is 914400.
 */
export interface ChartBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** `link` names the chart's part; lengths are EMU. */
export function chartFrame(
  { id, name, link }: { readonly id: string; readonly name: string; readonly link: ChartLink },
  { left, top, width, height }: ChartBox,
  placeholder?: LosslessNode,
): LosslessNode {
  // With a placeholder the frame takes its place on the layout, and is locked against grouping.
  const frame = create('p:graphicFrame', {}, [
    create('p:nvGraphicFramePr', {}, [
      create('p:cNvPr', { id, name }),
      create('p:cNvGraphicFramePr', {}, placeholder ? [create('a:graphicFrameLocks', { noGrp: 1 })] : []),
      create('p:nvPr', {}, placeholder ? [placeholder] : []),
    ]),
    create('p:xfrm', {}, [create('a:off', { x: left, y: top }), create('a:ext', { cx: width, cy: height })]),
    chartGraphic(link),
  ]);
  // The older shape is made from the finished frame, so that both have the same identity and
  // place.
  return withFallback(frame, link, () => olderShape(frame));
}

/** What programs show that don't know the kind of the chart. */
function olderShape(frame: LosslessNode): LosslessNode {
  // The frame needs its `p:xfrm`; without one there is no place to copy.
  const place = first(frame, 'xfrm')!;
  // `sz` counts hundredths of a point, so this is 11 points. The text is escaped because it goes
  // into markup.
  const text = create('a:r', {}, [
    create('a:rPr', { lang: 'en-US', sz: 1100 }),
    create('a:t', {}, [escapeText(olderText())]),
  ]);
  // Identity and place are cloned, so the frame keeps its own nodes. The children of `p:xfrm` move
  // into an `a:xfrm`, as a `p:sp` wants it.
  return create('p:sp', {}, [
    create('p:nvSpPr', {}, [
      cloneTree(identityOf(frame)),
      create('p:cNvSpPr', {}, [create('a:spLocks', { noTextEdit: 1 })]),
      create('p:nvPr'),
    ]),
    create('p:spPr', {}, [
      create('a:xfrm', {}, elements(place).map(cloneTree)),
      create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
    ]),
    create('p:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), create('a:p', {}, [text])]),
  ]);
}

/** Has a frame show another chart; the one before goes. */
export function showChart(scope: EditScope, slide: string, frameId: string, link: ChartLink): void {
  // The offsets below count in exactly this text, so nothing may write the slide between here and
  // `scope.write`.
  const text = scope.text(slide);
  const owner = shapeWithId(text, scope.shapeId(slide, frameId));
  const { start, end } = spanOf(owner);
  const frame = parseElement(owner.frame.xml);
  // Read before `reframe` puts the new link in: afterwards the old relationship couldn't be found
  // from the frame.
  const id = attribute(walk(frame, 'chart')[0], 'id') ?? '';
  // A parent for the time of the change: what stands in the frame's place afterwards is read back
  // as the holder's first child, not from `frame`.
  const holder = create('p:spTree', {}, [frame]);
  reframe(holder, frame, link, () => olderShape(frame));
  // The fragment is serialized by itself, outside the slide's root, so it is given the namespaces
  // that hold where the old frame stood.
  const shown = scopeNativeFragment(serialize(first(holder)!), owner.frame.namespaces);
  scope.write(slide, text, text.slice(0, start) + shown + text.slice(end));
  // The old relationship goes last, when the slide has been written with the new link.
  changeDeckParts(scope.parts, parts => parts.unlink(slide.slice(1), new Set([id])));
}

/** The chart's part, without a leading slash, for this frame alone: copied slides may show the same part. */
export function ownChartPart(scope: EditScope, slide: string, frameId: string): string {
  const owner = shapeWithId(scope.text(slide), scope.shapeId(slide, frameId));
  const link = attribute(walk(parseElement(owner.frame.xml), 'chart')[0], 'id');
  const { target, kind, isShared } = changeDeckParts(scope.parts, parts => {
    const found = parts
      .relationships(slide.slice(1))
      .find(({ id, type }) => id === link && /\/chart(?:Ex)?$/.test(type));
    const part = found && parts.has(found.target) ? parts.partName(found.target) : undefined;
    // Only slides are looked through; a layout or master that leads to the part doesn't make it
    // shared.
    const owners = parts.partNames().filter(name => /^ppt\/slides\/_rels\//.test(name));
    const leads = owners.filter(name => {
      // Turns `ppt/slides/_rels/slide2.xml.rels` into `ppt/slides/slide2.xml`, the name by which
      // relationships are asked for.
      const from = name.replace('_rels/', '').replace(/\.rels$/, '');
      // External targets aren't parts of the package. The others are compared by part name, since
      // targets may be written in different ways.
      return parts.relationships(from).some(each => !each.external && parts.partName(each.target) === part);
    });
    // This slide is among those found, so it takes a second one to make the part shared.
    return { target: part, kind: found?.type ?? '', isShared: leads.length > 1 };
  });
  if (target === undefined) throw cannotChange();
  if (!isShared) return target;
  // `copyOwnParts` works with a leading slash, while this function takes and returns names without
  // one.
  const copy = copyOwnParts(scope.parts, `/${target}`).slice(1);
  // The copy gets a relationship of the same type as the original's, so an older or newer chart
  // stays what it is. Only this frame is then pointed at it, and other slides keep the original
  // part.
  const id = changeDeckParts(scope.parts, parts => parts.relate(slide.slice(1), kind, copy));
  editShape(scope, slide, frameId, shape => setAttribute(walk(shape, 'chart')[0]!, 'r:id', id));
  return copy;
}
