// The fonts that a presentation shows.
import type { DeckModel } from '#pptx/deck-model/deck.ts';

/** Those of the themes, and all that texts, tables and charts name, also on layouts and masters; by their names. */
export function fontsOfDeck(
  deck: Pick<DeckModel, 'theme' | 'masters' | 'layouts' | 'slides'>,
): readonly string[] {
  const themes = deck.masters.map(({ theme = deck.theme }) => theme.fonts);
  const names = new Set(themes.flatMap(({ heading, body }) => [heading.name, body.name]));
  for (const { shapes } of [...deck.slides, ...deck.layouts, ...deck.masters]) collectNames(shapes, names);
  return [...names]
    .filter(name => name && !name.startsWith('+'))
    .sort((one, other) => one.localeCompare(other));
}

/** Records of texts call a font `fontName`, those of charts `family`. */
function collectNames(value: unknown, names: Set<string>): void {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return;
  for (const [key, each] of Object.entries(value)) {
    if (typeof each !== 'string') collectNames(each, names);
    else if (key === 'fontName' || key === 'family') names.add(each);
  }
}
