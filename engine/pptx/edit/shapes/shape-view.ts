// One stored shape as the deck model shows it, with everything that it inherits.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships, relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

/** The shape as the reader of decks gives it; of a member of a group without the group's part in its place. */
export function readShapeView(parts: PartMap, part: string, text: string, owner: ShapeOwner): SlideShape {
  const tree = nativeShapeTree(text)!;
  const { start, end } = spanOf(owner);
  // All that surrounds the shapes stays, since a slide may call the theme's colors by other names.
  const alone = text.slice(0, tree.openingEnd) + text.slice(start, end) + text.slice(tree.closingStart);
  const root = parsePartTree(alone).root!;
  const shape = readerFor(parts, part, root.name === 'sld').shapesIn(part, root)[0];
  if (shape === undefined) throw new Error(`Shape ${owner.id} can't be read`);
  return shape;
}

/** The last reader, with the parts that its answers rest on: the next edit mostly finds them unchanged. */
let last:
  | { readonly reader: DeckReader; readonly read: ReadonlyMap<string, Uint8Array | undefined> }
  | undefined;

function readerFor(parts: PartMap, part: string, isSlide: boolean): DeckReader {
  // Layouts and masters are remembered by the reader themselves.
  const needed = [...surroundingParts(parts, part), ...(isSlide ? [] : [part])];
  const isSame = last !== undefined && needed.every(name => last!.read.get(name) === parts.get(name));
  if (!isSame) {
    last = {
      reader: new DeckReader(parts, { mediaBytes: true }),
      read: new Map(needed.map(name => [name, parts.get(name)])),
    };
  }
  return last!.reader;
}

/** Everything from which a shape may inherit, and the lists that lead there. */
function surroundingParts(parts: PartMap, part: string): string[] {
  const found = [part];
  for (const type of [
    RELATIONSHIP_TYPE.slideLayout,
    RELATIONSHIP_TYPE.slideMaster,
    RELATIONSHIP_TYPE.theme,
  ]) {
    const next = relationshipTargetByType(parts, found.at(-1)!, type);
    if (next !== null) found.push(next);
  }
  const inherited = found.slice(1);
  const presentation = partRelationships(parts, '/').find(each => each.type.endsWith('/officeDocument'));
  const main = presentation ? `/${presentation.target.replace(/^\//, '')}` : '';
  return [...inherited, ...found.map(relsPathFor), main, relsPathFor(main)].filter(name => parts.has(name));
}

/** Forgets the reader, which keeps the parts of a presentation in memory. */
export function clearShapeViews(): void {
  last = undefined;
}
