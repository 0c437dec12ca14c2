// The order in which the operations of a batch run. Slides may ask for a layout that a later operation brings into being:
// they then wait for it, unless that would have other operations meet the wrong slides.
import type { PptxEditOperation } from './operation.ts';

type Operations = readonly PptxEditOperation[];

const movesSlides = new Set([
  'deck.reorderSlides',
  'deck.deleteSlides',
  'deck.insertSlide',
  'deck.duplicateSlide',
  'deck.reuseSlides',
  'deck.acceptRevisions',
]);
/** Their fields hold places of slides, or they touch every slide. */
const holdsSlides = new Set(['deck.sections', 'deck.customShows', 'deck.replaceText', 'deck.replaceFonts']);

const texts = (value: unknown): readonly string[] =>
  Array.isArray(value)
    ? value.filter(each => typeof each === 'string')
    : typeof value === 'string'
      ? [value]
      : [];

/** The operations as they are to run. */
export function inRunningOrder(operations: Operations): Operations {
  const order = operations.map((_, index) => index);
  for (let position = 0; position < order.length; position++) {
    const { type, layoutPath } = operations[order[position]!] ?? {};
    if ((type !== 'deck.insertSlide' && type !== 'deck.changeLayout') || typeof layoutPath !== 'string')
      continue;
    const creator = layoutCreatorAfter(operations, order, layoutPath, position);
    // What took its place is looked at next.
    if (creator > position && moveSlideOperationsAfter(operations, order, position, creator)) position--;
  }
  return order.map(index => operations[index]!);
}

/** Where the operation stands that makes a layout of that name; -1 when it is there in time. */
function layoutCreatorAfter(
  operations: Operations,
  order: readonly number[],
  layoutPath: string,
  position: number,
): number {
  const makes = ({ type, copyLayoutPartPaths, plannedLayoutPaths, layoutPath: made }: PptxEditOperation) =>
    texts(copyLayoutPartPaths).includes(layoutPath) ||
    texts(plannedLayoutPaths).includes(layoutPath) ||
    (type === 'master.insertLayout' && made === layoutPath);
  const found = order.findIndex(index => operations[index] && makes(operations[index]));
  return found > position ? found : -1;
}

/**
 * Moves the slide operation at `position`, with later ones on the same slide, to just behind `end`. Answers `false`, and
 * leaves the order as it is, when operations in between go by the places of slides.
 */
function moveSlideOperationsAfter(
  operations: Operations,
  order: number[],
  position: number,
  end: number,
): boolean {
  const moved = operations[order[position]!]!;
  const isInsertion = moved.type === 'deck.insertSlide';
  // A copy moves the slides behind it, and what is meant for them would meet others.
  if (moved.type === 'deck.duplicateSlide') return false;
  const slide = Number(isInsertion ? moved.insertIndex : moved.slideIndex);
  const moving = [order[position]!];
  const staying: number[] = [];
  for (const index of order.slice(position + 1, end + 1)) {
    const relation = relationTo(operations[index]!, slide, isInsertion);
    if (relation === 'blocks') return false;
    (relation === 'goes along' ? moving : staying).push(index);
  }
  order.splice(position, end + 1 - position, ...staying, ...moving);
  return true;
}

function relationTo(
  operation: PptxEditOperation,
  slide: number,
  isInsertion: boolean,
): 'stays' | 'goes along' | 'blocks' {
  const { type, target, slideIndex } = operation;
  if (target?.kind === 'master' || target?.kind === 'layout') return 'stays';
  if (movesSlides.has(type)) return 'blocks';
  if (type === 'deck.applyTheme') {
    const isByPlace = operation.masterPath === undefined && slideIndex >= slide;
    return isInsertion && isByPlace ? 'blocks' : 'stays';
  }
  if (holdsSlides.has(type)) return isInsertion ? 'blocks' : 'stays';
  if (/^(?:master|presentation)\./.test(type) || type === 'deck.ensureNotesMaster') return 'stays';
  if (slideIndex === slide) return 'goes along';
  return isInsertion && slideIndex >= slide ? 'blocks' : 'stays';
}

/** Those of the deck's present slides that the operations delete, as far as places can be followed. */
export function slidesDeletedBy(operations: Operations, slides: readonly string[]): ReadonlySet<string> {
  const places: (string | undefined)[] = [...slides];
  const deleted = new Set<string>();
  for (const { type, slideIndex, insertIndex, deletedSlideIndexes } of operations) {
    if (type === 'deck.insertSlide') places.splice(Number(insertIndex), 0, undefined);
    else if (type === 'deck.duplicateSlide')
      places.splice(Number(insertIndex ?? slideIndex + 1), 0, undefined);
    else if (type === 'deck.deleteSlides') {
      const gone = [...new Set(deletedSlideIndexes as readonly number[])].sort((one, other) => other - one);
      for (const index of gone) {
        const [slide] = places.splice(index, 1);
        if (slide !== undefined) deleted.add(slide);
      }
    } else if (movesSlides.has(type)) break;
  }
  return deleted;
}
