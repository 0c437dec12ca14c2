// Keys for the elements of a selected chart: Enter leads into it, up and down go through its elements, left and right
// through the points of a series, and Escape leads back out.
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import type { ElementName } from '#charts/model/places.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { say } from '#pages/shared/surface/say.ts';

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

export function pressChartKey(editor: ChartEditor, event: Keys): boolean {
  const { facts, element } = editor;
  if (!facts || !element || event.altKey || event.shiftKey) return false;
  if (event.ctrlKey || event.metaKey) {
    if (event.key !== '1') return false;
    editor.host.openFormat();
    return true;
  }
  const isInside = element.name !== 'chart';
  // Arrows would do nothing with a chart that stays as it is. One in a text stays, too, but there they lead on through that.
  const isFixed = editor.selected().every(({ locks }) => locks?.move && locks.resize);
  if (!isInside && event.key !== 'Enter' && !(isFixed && event.key.startsWith('Arrow'))) return false;
  switch (event.key) {
    case 'Escape':
      go(editor, around(element.name));
      return true;
    case 'Enter':
      if (!isInside) go(editor, beside(editor, 1));
      return !isInside;
    case 'ArrowUp':
    case 'ArrowDown':
      go(editor, beside(editor, event.key === 'ArrowDown' ? 1 : -1));
      return true;
    case 'ArrowLeft':
    case 'ArrowRight':
      void choosePoint(editor, event.key === 'ArrowRight' ? 1 : -1);
      return true;
    default:
      return false;
  }
}

/** The field that has the keyboard tells of the whole chart only. */
function go(editor: ChartEditor, name: ElementName): void {
  editor.choose(name);
  if (editor.element) say(toldElement(editor.element));
}

/** What those hear who have the chart read to them: its name, and the text of a title. */
const toldElement = ({ label, shown }: Pick<ElementFacts, 'label' | 'shown'>): string =>
  [label, shown].filter(Boolean).join(', ');

/** A point belongs to its series, everything else to the chart. */
const around = (name: ElementName): ElementName =>
  name.includes('/point:') ? name.slice(0, name.indexOf('/')) : 'chart';

/** Goes round within the chart: from the whole one, the next arrow would move it over the page. */
function beside({ facts, element }: ChartEditor, by: 1 | -1): ElementName {
  const names = facts!.elements.map(({ name }) => name).filter(name => name !== 'chart');
  const own = around(element!.name) === 'chart' ? element!.name : around(element!.name);
  const at = names.indexOf(own);
  return names.at(at < 0 && by < 0 ? -1 : (at + by) % names.length) ?? 'chart';
}

async function choosePoint(editor: ChartEditor, by: 1 | -1): Promise<void> {
  const [series, number] = editor.element!.name.split('/point:') as [string, string?];
  const { places = [] } = (await editor.host.places()) ?? {};
  const form = new RegExp(`^${series}/point:(\\d+)$`);
  const points = places.flatMap(({ element }) => form.exec(element)?.[1] ?? []).map(Number);
  const all = [...new Set(points)].sort((one, other) => one - other);
  if (all.length === 0) return;
  const at = number === undefined ? (by > 0 ? -1 : 0) : all.indexOf(Number(number));
  go(editor, `${series}/point:${all.at((at + by) % all.length)}`);
}
