// The frames of a slide that show charts, and the parts that hold the charts.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { findRelationship } from '#pptx/stored/links/relationships.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { workbookRelationshipId } from '#pptx/stored/markup/namespaces.ts';
import { childIn, childrenIn, isElement } from '#pptx/stored/markup/vocabularies.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { identityElement, idIn } from './identity.ts';
import { nativeShapeTree } from './slide-root.ts';

export interface ChartFrame {
  readonly frame: NativeElement;
  readonly id: string;
  /** The `c:chart` or `cx:chart` that names the chart's part. */
  readonly reference: NativeElement;
  /** Its relationship id; "" when it has none. */
  readonly relId: string;
}

/** The chart frames of a slide, layout or master in order. Fails on a frame that names two charts. */
export function nativeChartFrames(text: string): ChartFrame[] {
  const frames: ChartFrame[] = [];
  collect(nativeShapeTree(text)?.children ?? [], frames);
  return frames;
}

function collect(elements: readonly NativeElement[], frames: ChartFrame[]): void {
  for (const element of elements) {
    if (isElement(element, 'mc', 'AlternateContent')) {
      const branch = childIn(element, 'mc', 'Choice') ?? childIn(element, 'mc', 'Fallback');
      collect(branch?.children ?? [], frames);
    } else if (isElement(element, 'p', 'grpSp')) collect(element.children, frames);
    else if (isElement(element, 'p', 'graphicFrame')) {
      const frame = chartFrameOf(element);
      if (frame !== undefined) frames.push(frame);
    }
  }
}

/** What a graphic frame shows, when it is a chart. */
export function chartFrameOf(frame: NativeElement): ChartFrame | undefined {
  const data = childIn(childIn(frame, 'a', 'graphic'), 'a', 'graphicData');
  const references = [...childrenIn(data, 'c', 'chart'), ...childrenIn(data, 'cx', 'chart')];
  if (references.length > 1) throw new Error('Ambiguous native chart frame reference');
  const id = idIn(identityElement(frame));
  const [reference] = references;
  if (reference === undefined || id === undefined) return undefined;
  return { frame, id, reference, relId: decodeSlideXmlEntities(workbookRelationshipId(reference) ?? '') };
}

/** The part of a frame's chart; null when the slide's relationships don't lead to one of the frame's kind. */
export function nativeChartPartPath(slide: string, relationships: string, frame: ChartFrame): string | null {
  const found = findRelationship(relationships, frame.relId);
  const kind = isElement(frame.reference, 'cx') ? RELATIONSHIP_TYPE.chartEx : RELATIONSHIP_TYPE.chart;
  const kindName = kind.slice(kind.lastIndexOf('/'));
  if (found === undefined || found.targetMode === 'External' || !found.type.endsWith(kindName)) return null;
  return resolveRelationshipTarget(slide, found.target);
}

/** The chart part of the frame with that shape id; null when there is none. Fails when two frames have the id. */
export function findNativeChartPart(parts: PartMap, slide: string, id: string): string | null {
  const [text, relationships] = [getPartXml(parts, slide), getPartXml(parts, relsPathFor(slide))];
  if (text === undefined || relationships === undefined) return null;
  const frames = nativeChartFrames(text).filter(frame => frame.id === id);
  if (frames.length > 1) throw new Error('Chart frame identity is ambiguous');
  return frames[0] === undefined ? null : nativeChartPartPath(slide, relationships, frames[0]);
}
