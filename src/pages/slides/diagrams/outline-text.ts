// The items of a diagram as lines of text: each tab before a line puts it one level below.
import type { DiagramItem } from '#smartart/create/diagram-items.ts';

/** Stands for a shape without text, such as one with a picture. */
const noText = '–';

export const outlineText = (items: readonly DiagramItem[]): string =>
  items.map(({ level, text }) => '\t'.repeat(level) + (text?.trim() ? text : noText)).join('\n');

/** Lines that were assistants stay it, as long as they read the same. */
export function outlineItems(text: string, before: readonly DiagramItem[] = []): readonly DiagramItem[] {
  const assistants = new Set(before.filter(({ type }) => type === 'asst').map(each => each.text));
  const lines = text.split('\n').filter(line => line.trim() !== '');
  let above = -1;
  return lines.map(line => {
    const tabs = /^\t*/.exec(line)![0].length;
    const level = (above = Math.min(tabs, above + 1));
    const written = line.trim();
    const own = written === noText ? '' : written;
    return { level, text: own, ...(assistants.has(own) && { type: 'asst' as const }) };
  });
}

export interface EditedOutline {
  readonly text: string;
  readonly start: number;
  readonly end: number;
}

/** Moves the lines from `start` to `end` a level down or up. */
export function indented({ text, start, end }: EditedOutline, isDown: boolean): EditedOutline {
  const first = text.lastIndexOf('\n', start - 1) + 1;
  const last = text.indexOf('\n', end) < 0 ? text.length : text.indexOf('\n', end);
  const lines = text.slice(first, last).split('\n');
  const moved = lines.map(line => (isDown ? `\t${line}` : line.replace(/^\t/, '')));
  const by = (index: number) => moved[index]!.length - lines[index]!.length;
  const all =
    moved.reduce((sum, line) => sum + line.length, 0) - lines.reduce((sum, line) => sum + line.length, 0);
  return {
    text: text.slice(0, first) + moved.join('\n') + text.slice(last),
    start: Math.max(first, start + by(0)),
    end: Math.max(first, end + all),
  };
}
