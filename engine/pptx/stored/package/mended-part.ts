// What careless programs write is read as they meant it, so that readers and edits of a presentation agree.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { withOwnShapeIds } from '#core/xml/own-ids.ts';
import type { StoredNames } from './careless-links.ts';
import { rewrittenPart } from './damage-marks.ts';

const withShapes = /\/(?:slides|slideLayouts|slideMasters)\/[^/]+\.xml$/i;

/** The bytes of a part as everybody reads them; the same ones where there is nothing to mend. */
export function mendedPart(names: StoredNames, part: string, bytes: Uint8Array): Uint8Array {
  if (!withShapes.test(part)) return names.inLinks(part, bytes);
  const text = decodeXmlPart(bytes);
  const mended = withOwnShapeIds(text);
  return mended === text ? bytes : rewrittenPart(bytes, mended);
}
