// A diagram while it is changed.

import type { LosslessNode } from '#core/lossless/node.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { StoredItems } from '#smartart/data/stored-items.ts';
import type { StoredDiagram } from './stored-diagram.ts';

export interface Draft {
  readonly diagram: StoredDiagram;
  /** The document element of the data, to be changed. */
  readonly root: LosslessNode;
  readonly items: StoredItems;
  /** As its layout draws it: all that there is to see of one without a saved drawing. */
  readonly laidOut?: XmlNode | undefined;
}
