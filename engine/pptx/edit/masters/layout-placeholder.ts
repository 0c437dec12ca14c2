// Places for content on a layout: slides on it get a placeholder for each.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { LengthUnit } from '#pptx/edit/batch/operation.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { insertShape } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { GeometryChange } from '#pptx/edit/shapes/transform.ts';
import { tr } from '#types/tr.ts';
import { promptsOf } from './new-layout.ts';

/**
 * Adds a placeholder shape to a layout and fills it with prompt paragraphs where its kind calls
 * for them. This table gives each kind its type and display name, and its keys also make up the
 * list of permitted kinds, so a new entry extends both. Insertion comes first because it returns
 * the shape id by which the second step finds the text body to fill.
 */
const kinds = {
  content: { name: tr('Content Placeholder') },
  text: { type: 'body', name: tr('Text Placeholder') },
  picture: { type: 'pic', name: tr('Picture Placeholder') },
  chart: { type: 'chart', name: tr('Chart Placeholder') },
  table: { type: 'tbl', name: tr('Table Placeholder') },
  media: { type: 'media', name: tr('Media Placeholder') },
} as const;

export type LayoutPlaceholder = keyof typeof kinds;
export const layoutPlaceholders = Object.keys(kinds) as readonly LayoutPlaceholder[];

interface Insertion extends GeometryChange {
  readonly shapeId?: string | null;
  readonly placeholder: LayoutPlaceholder;
  readonly unit?: LengthUnit;
}

/** Indexes below this one belong to the places that a layout has by its form. */
const firstFreeIndex = 13;

/** Adds a placeholder in front of all others on the layout, with prompts for the person who fills it. */
export function insertPlaceholder(scope: EditScope, layout: string, insertion: Insertion): void {
  const { shapeId, placeholder, unit, left = 0, top = 0, width = 0, height = 0 } = insertion;
  // A placeholder without an index counts as 0, which is the default of the format.
  const used = walk(parseElement(scope.text(layout)), 'ph').map(ph => Number(attribute(ph, 'idx') ?? 0));
  // With indexes 0, 1 and 10 in use the result is 13; with 13 and 15 it is 16, as gaps are not
  // filled. The largest unsigned 32-bit number is ignored, since one more would no longer fit.
  const index = Math.max(firstFreeIndex - 1, ...used.filter(each => each < 4_294_967_295)) + 1;
  // The content kind has no type, so its slot carries just the index, and its prompts are asked
  // for with an undefined type.
  const { name, ...slot } = kinds[placeholder];
  const shape = {
    shapeType: 'PLACEHOLDER',
    name: `${name} ${index}`,
    placeholder: { ...slot, index },
    textLines: [],
    left,
    top,
    width,
    height,
  } as const;
  const id = insertShape(scope, layout, shapeId, shape, unit);
  // The other kinds keep the text body that the insertion gave them.
  if (placeholder !== 'content' && placeholder !== 'text') return;
  editShape(scope, layout, id, element => {
    const body = opened(first(element, 'txBody')!);
    // Existing paragraphs go first, so that the prompts are the only ones and stand behind the
    // other children of the body.
    removeChildren(body, 'p');
    body.children.push(...promptsOf('type' in slot ? slot.type : undefined, deckLanguage(scope.builder)));
  });
}
