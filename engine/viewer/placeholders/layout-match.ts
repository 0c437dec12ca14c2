// Which placeholder of its layout a slide's placeholder belongs to.
import type { SlideShape } from '#pptx/deck-model/shape.ts';

/** Kinds of placeholders that stand in for each other. */
const families: Readonly<Record<string, string>> = {
  CENTER_TITLE: 'TITLE',
  OBJECT: 'BODY',
};

export const placeholderFamily = ({ placeholderType: type = 'OBJECT' }: SlideShape): string =>
  families[type] ?? type;

/** `strictFamily` takes a placeholder of the same kind only where there can be no doubt which one is meant. */
export function matchLayoutPlaceholder(
  shape: SlideShape,
  placeholders: readonly SlideShape[],
  { strictFamily = false } = {},
): SlideShape | undefined {
  const { placeholderIdx: index = 0 } = shape;
  const hasIndex = (each: SlideShape) => (each.placeholderIdx ?? 0) === index;
  const numbered = index === 0 ? undefined : placeholders.find(hasIndex);
  if (numbered) return numbered;
  const family = placeholderFamily(shape);
  const related = placeholders.filter(each => placeholderFamily(each) === family);
  if (!strictFamily) return related[0];
  return related.find(hasIndex) ?? (related.length === 1 ? related[0] : undefined);
}
