// One stored shape as the deck model shows it, with everything that it inherits.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships, relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';

/** The shape as the reader of decks gives it; of a member of a group without the group's part in its place. */
export const readShapeView = (...shape: Parameters<typeof readShapeViews>): SlideShape =>
  readShapeViews(...shape)[0]!;

/** The same with everything in it: the members of a group, or the shapes of a diagram. */
export function readShapeViews(
  parts: PartMap,
  part: string,
  text: string,
  owner: ShapeOwner,
): readonly SlideShape[] {
  const tree = nativeShapeTree(text)!;
  const { start, end } = spanOf(owner);
  // All that surrounds the shapes stays, since a slide may call the theme's colors by other names.
  const alone = text.slice(0, tree.openingEnd) + text.slice(start, end) + text.slice(tree.closingStart);
  const root = parsePartTree(alone).root!;
  const shapes = readerFor(parts, part, root.name === 'sld').shapesIn(part, root);
  if (shapes.length === 0) throw new Error(`Shape ${owner.id} can't be read`);
  return shapes;
}

/** Everything on a slide, with that text. */
export const readSlideShapes = (parts: PartMap, slide: string, text: string): readonly SlideShape[] =>
  readerFor(parts, slide, true).shapesIn(slide, parsePartTree(text).root!);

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

/** Everything from which a shape may inherit, what diagrams hold, and the lists that lead there. */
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
  const diagrams = partRelationships(parts, part)
    .filter(({ type }) => /\/diagram\w+$/.test(type))
    .map(({ target }) => resolveRelationshipTarget(part, target));
  const styles = relationshipTargetByType(parts, main, RELATIONSHIP_TYPE.tableStyles) ?? '';
  return [...inherited, ...diagrams, styles, ...found.map(relsPathFor), main, relsPathFor(main)].filter(
    name => parts.has(name),
  );
}

/** Forgets the reader, which keeps the parts of a presentation in memory. */
export function clearShapeViews(): void {
  last = undefined;
}
