// What a screen reader tells of the selected objects.
import { type ChartFacts, shownTitle } from '#charts/edit/facts/chart-facts.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import { textLanguage, tr } from '#types/tr.ts';
import type { DrawnObject } from './object-editor.ts';

type Told = Pick<DrawnObject, 'name' | 'format'>;

/** What the only selected object holds. */
interface Held {
  readonly chart?: ChartFacts | undefined;
  readonly diagram?: DiagramFacts | undefined;
}

/**
 * One by its name, the title of a chart or the items of a diagram, and its alternative text; of several, how many there
 * are.
 */
export function toldObjects(selected: readonly Told[], { chart, diagram }: Held = {}): string {
  const [first] = selected;
  if (first && selected.length === 1) {
    const { altTextTitle = '', altText = '' } = first.format;
    const texts = diagram?.items.map(({ text }) => text.replace(/\s+/g, ' ')) ?? [];
    return [...new Set([first.name, shownTitle(chart), ...texts, altTextTitle, altText])]
      .filter(Boolean)
      .join(', ');
  }
  return tr('{count} objects: {names}', {
    count: selected.length,
    names: new Intl.ListFormat(textLanguage()).format(selected.map(({ name }) => name)),
  });
}
