// What a screen reader tells of the selected objects.
import { textLanguage, tr } from '#types/tr.ts';
import type { DrawnObject } from './object-editor.ts';

type Told = Pick<DrawnObject, 'name' | 'format'>;

/** One by its name, `title` such as that of a chart, and its alternative text; of several, how many there are. */
export function toldObjects(selected: readonly Told[], title = ''): string {
  const [first] = selected;
  if (first && selected.length === 1) {
    const { altTextTitle = '', altText = '' } = first.format;
    return [...new Set([first.name, title, altTextTitle, altText])].filter(Boolean).join(', ');
  }
  return tr('{count} objects: {names}', {
    count: selected.length,
    names: new Intl.ListFormat(textLanguage()).format(selected.map(({ name }) => name)),
  });
}
