// The floating objects of a page, where its text has put their anchors.
import type { LaidPage, PlacedItem } from '#docx/layout/page.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import type { FloatingObject } from '#docx/model/floating-objects.ts';
import type { PageSettings } from '#docx/model/section.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { type AnchorPlace, objectPlace, type Point } from './anchor-origin.ts';
import type { ObjectTools } from './object-index.ts';
import { isTextBox, objectItems } from './object-items.ts';

export interface FloatingItems {
  /** Painted before the text, and after it; each from the lowest to the highest. */
  readonly behind: readonly PlacedItem[];
  readonly front: readonly PlacedItem[];
}

export interface FloatContext extends ObjectTools {
  /** The page's size and margins as they are on this page. */
  readonly page: PageSettings;
  readonly columns: number;
  readonly evenPage: boolean;
  /** Where objects stand that the text flows around; they were placed before it. */
  readonly placed?: ReadonlyMap<FloatingObject, Point>;
}

const none: FloatingItems = { behind: [], front: [] };

export function floatingItems(page: LaidPage, context: FloatContext): FloatingItems {
  if (!context.objects.hasAnchored) return none;
  const found = placedObjects(page, context).map(placed => ({
    object: placed.object,
    items: itemsWithin(placed, page, context),
  }));
  found.sort(
    ({ object: one }, { object: other }) =>
      one.relativeHeight - other.relativeHeight || orderInGroup(one) - orderInGroup(other),
  );
  const side = (behind: boolean) =>
    found.filter(({ object }) => Boolean(object.behindText) === behind).flatMap(({ items }) => items);
  return { behind: side(true), front: side(false) };
}

/** An object with all that the text in it anchors, which lies over it. */
function itemsWithin(
  { object, x, y }: PlacedObject,
  page: LaidPage,
  context: FloatContext,
): readonly PlacedItem[] {
  const items = objectItems(object, x, y, context);
  if (!isTextBox(object)) return items;
  const inside = placedObjects({ ...page, items }, context);
  return inside.length === 0
    ? items
    : [...items, ...inside.flatMap(each => itemsWithin(each, page, context))];
}

/** The members of a group lie in one layer. */
const orderInGroup = (object: FloatingObject): number =>
  ('paragraphs' in object ? object.groupMember : object.groupOrder) ?? 0;

interface PlacedObject extends Point {
  readonly object: FloatingObject;
}

/** The objects that the page's lines anchor, and their places. */
export const placedObjects = (page: LaidPage, context: Omit<FloatContext, 'stack'>): PlacedObject[] =>
  pageLines(page).flatMap(line => {
    const { paragraph, first } = line.placed;
    if (!first || !paragraph.hasAnchoredDrawing) return [];
    const anchor = anchorOf(line, context);
    return context.objects.anchoredIn(paragraph.source).map(object => {
      const { x, y } = context.placed?.get(object) ?? objectPlace(object, anchor);
      return { object, x, y };
    });
  });

function anchorOf(
  { placed, x: left, y: top, cell, plane, story, within }: PageLine,
  { page, columns, evenPage }: Omit<FloatContext, 'stack'>,
): AnchorPlace {
  const { width, paragraph, anchorAbove = paragraph.style.before } = placed;
  const above = top - anchorAbove;
  const [x, y] = plane ? mapPoint(plane, left, above) : [left, above];
  const box = !cell && story?.kind === 'textBox' ? within : undefined;
  return {
    x,
    y,
    width,
    page,
    columns,
    evenPage,
    ...(cell && { cell: { top: cell.y, height: cell.height } }),
    ...(box && { cell: { top: box.y, height: box.height, holdsAll: true } }),
  };
}
