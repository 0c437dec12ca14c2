// The ids by which the model, laid-out pages and the editor name the same drawing.
import { remembered } from '#core/lists/remembered.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { objectsOf } from './drawn-objects.ts';

/** Texts with the second and later of equal ones told apart by "~2", "~3" and so on. */
function occurrenceIds(ids: readonly (string | undefined)[]): (string | undefined)[] {
  const counts = new Map<string, number>();
  return ids.map(id => {
    if (id === undefined) return undefined;
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    return count === 1 ? id : `${id}~${count}`;
  });
}

const drawingIdsIn = remembered((root: XmlNode): ReadonlyMap<XmlNode, string> => {
  const drawings = objectsOf(root, 'drawing');
  const own = occurrenceIds(
    drawings.map(each => {
      const id = attrIfAny(child(child(each, 'anchor') ?? child(each, 'inline'), 'docPr'), 'id');
      return id ? `#drawing:${id}` : undefined;
    }),
  );
  return new Map(drawings.flatMap((each, at) => (own[at] === undefined ? [] : [[each, own[at]] as const])));
});

/** The drawing's id: its part, "#drawing:" and its number; nothing for one without a number. */
export function drawingObjectId(root: XmlNode, drawing: XmlNode, part: string): string | undefined {
  const id = drawingIdsIn(root).get(drawing);
  return id && `${part}${id}`;
}
