// Keys for the elements of a selected chart: Enter leads into it, up and down go through its elements, left and right
// through the points of a series, and Escape leads back out.
import type { ElementName } from '#charts/model/places.ts';
import type { ChartEditor } from './chart-editor.ts';

/**
 * Just the fields that are read here, so a plain object with these five will do in place of a real
 * event.
 */
type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/**
 * Answers whether the key was used; on false nothing was changed and the key is left to the
 * caller.
 */
export function pressChartKey(editor: ChartEditor, event: Keys): boolean {
  const { facts, element } = editor;
  if (!facts || !element || event.altKey || event.shiftKey) return false;
  if (event.ctrlKey || event.metaKey) {
    if (event.key !== '1') return false;
    editor.host.openFormat();
    return true;
  }
  const isInside = element.name !== 'chart';
  // Arrows on the chart itself are taken only if everything selected is locked against moving;
  // otherwise the answer is false. An empty selection counts as locked.
  const stays = editor.selected().every(({ locks }) => locks?.move);
  if (!isInside && event.key !== 'Enter' && !(stays && event.key.startsWith('Arrow'))) return false;
  switch (event.key) {
    case 'Escape':
      editor.choose(around(element.name));
      return true;
    case 'Enter':
      if (!isInside) editor.choose(beside(editor, 1));
      return !isInside;
    case 'ArrowUp':
    case 'ArrowDown':
      editor.choose(beside(editor, event.key === 'ArrowDown' ? 1 : -1));
      return true;
    case 'ArrowLeft':
    case 'ArrowRight':
      // Not awaited: the key counts as used before the places are known, even if no point is
      // found.
      void choosePoint(editor, event.key === 'ArrowRight' ? 1 : -1);
      return true;
    default:
      return false;
  }
}

/** A point belongs to its series, everything else to the chart. */
const around = (name: ElementName): ElementName =>
  name.includes('/point:') ? name.slice(0, name.indexOf('/')) : 'chart';

function beside({ facts, element }: ChartEditor, by: 1 | -1): ElementName {
  const names = facts!.elements.map(({ name }) => name);
  // From a point, up and down step on from its series, because points have no turn of their own
  // here.
  const own = around(element!.name) === 'chart' ? element!.name : around(element!.name);
  // Adding the length keeps the index from going negative: with 5 names, up from 0 gives (0 - 1 +
  // 5) % 5 = 4, the last.
  return names[(names.indexOf(own) + by + names.length) % names.length]!;
}

async function choosePoint(editor: ChartEditor, by: 1 | -1): Promise<void> {
  const [series, number] = editor.element!.name.split('/point:') as [string, string?];
  const { places = [] } = (await editor.host.places()) ?? {};
  const form = new RegExp(`^${series}/point:(\\d+)$`);
  const points = places.flatMap(({ element }) => form.exec(element)?.[1] ?? []).map(Number);
  const all = [...new Set(points)].sort((one, other) => one - other);
  if (all.length === 0) return;
  // With no point chosen yet, right starts at -1 and lands on 0, the first; left starts at 0 and
  // lands on -1, which `at` reads as the last. Right from the last of 4 gives (3 + 1) % 4 = 0.
  const at = number === undefined ? (by > 0 ? -1 : 0) : all.indexOf(Number(number));
  editor.choose(`${series}/point:${all.at((at + by) % all.length)}`);
}
