// A diagram while it is changed.

import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { StoredItems } from '#smartart/data/stored-items.ts';
import { storedShape } from '#smartart/drawing/drawing-part.ts';
import type { StoredDiagram } from './stored-diagram.ts';

export interface Draft {
  readonly diagram: StoredDiagram;
  /** The document element of the data, to be changed. */
  readonly root: LosslessNode;
  readonly items: StoredItems;
  /** As its layout draws it: all that there is to see of one without a saved drawing. */
  readonly laidOut?: XmlNode | undefined;
}

/** Its shapes as they were seen before the change. */
export function drawnShapes({ diagram: { parts, drawing }, laidOut }: Draft): readonly LosslessNode[] {
  const saved = drawing ? walk(parts.read(drawing), 'sp') : [];
  return saved.length > 0 ? saved : (laidOut?.children ?? []).map(shape => storedShape(shape, link => link));
}
