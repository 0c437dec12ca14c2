// The frame by which a slide shows a chart, and the part behind it.
import { chartNamespace } from '#charts/create/new-chart.ts';
import { cannotChange } from '#charts/edit/refused.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { copyOwnParts } from '#pptx/building/part-graph.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, parseElement, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';

export interface ChartBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** `link` names the chart's part; lengths are EMU. */
export const chartFrame = (
  { id, name, link }: { readonly id: string; readonly name: string; readonly link: string },
  { left, top, width, height }: ChartBox,
  placeholder?: LosslessNode,
): LosslessNode =>
  create('p:graphicFrame', {}, [
    create('p:nvGraphicFramePr', {}, [
      create('p:cNvPr', { id, name }),
      create('p:cNvGraphicFramePr', {}, placeholder ? [create('a:graphicFrameLocks', { noGrp: 1 })] : []),
      create('p:nvPr', {}, placeholder ? [placeholder] : []),
    ]),
    create('p:xfrm', {}, [create('a:off', { x: left, y: top }), create('a:ext', { cx: width, cy: height })]),
    create('a:graphic', {}, [
      create('a:graphicData', { uri: chartNamespace }, [
        create('c:chart', { 'xmlns:c': chartNamespace, 'r:id': link }),
      ]),
    ]),
  ]);

/** The chart's part, without a leading slash, for this frame alone: copied slides may show the same part. */
export function ownChartPart(scope: EditScope, slide: string, frameId: string): string {
  const owner = shapeWithId(scope.text(slide), scope.shapeId(slide, frameId));
  const link = attribute(walk(parseElement(owner.frame.xml), 'chart')[0], 'id');
  const { target, isShared } = changeDeckParts(scope.parts, parts => {
    const found = parts
      .relationships(slide.slice(1))
      .find(({ id, type }) => id === link && type.endsWith('/chart'));
    const part = found && parts.has(found.target) ? parts.partName(found.target) : undefined;
    const owners = parts.partNames().filter(name => /^ppt\/slides\/_rels\//.test(name));
    const leads = owners.filter(name => {
      const from = name.replace('_rels/', '').replace(/\.rels$/, '');
      return parts.relationships(from).some(each => !each.external && parts.partName(each.target) === part);
    });
    return { target: part, isShared: leads.length > 1 };
  });
  if (target === undefined) throw cannotChange();
  if (!isShared) return target;
  const copy = copyOwnParts(scope.parts, `/${target}`).slice(1);
  const id = changeDeckParts(scope.parts, parts => parts.relate(slide.slice(1), 'chart', copy));
  editShape(scope, slide, frameId, shape => setAttribute(walk(shape, 'chart')[0]!, 'r:id', id));
  return copy;
}
