// The frames of a slide that show charts, and the parts that hold the charts.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { workbookRelationshipId } from '#pptx/stored/markup/namespaces.ts';
import { childIn, childrenIn } from '#pptx/stored/markup/vocabularies.ts';
import { identityElement, idIn } from './identity.ts';

export interface ChartFrame {
  readonly frame: NativeElement;
  readonly id: string;
  /** The `c:chart` or `cx:chart` that names the chart's part. */
  readonly reference: NativeElement;
  /** Its relationship id; "" when it has none. */
  readonly relId: string;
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
