// The paragraph styles that a table of contents may list, and the switches for those that were chosen.
import { attr, children } from '#core/xml/node.ts';
import { valOf } from '#docx/read/markup.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import { styleHeadingLevel } from './heading-levels.ts';

export interface StyleChoice {
  readonly id: string;
  readonly name: string;
  /** That of its paragraphs as headings, 1 to 9; 0 for text. */
  readonly level: number;
}

const LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9];

/** By name; the nine built-in headings are there, whether the document has them or not. */
export function styleChoices(styles: StyleResolver): readonly StyleChoice[] {
  const choices = new Map<string, StyleChoice>(
    LEVELS.map(level => [`heading ${level}`, { id: `Heading${level}`, name: `Heading ${level}`, level }]),
  );
  for (const style of children(styles.root, 'style')) {
    const id = attr(style, 'styleId');
    if (id === '' || attr(style, 'type') !== 'paragraph') continue;
    const stored = valOf(style, 'name') ?? id;
    const name = stored.replace(/^[a-z]/, letter => letter.toUpperCase());
    choices.set(stored.toLowerCase(), { id, name, level: styleHeadingLevel(styles, id) });
  }
  return [...choices.values()].sort((a, b) => a.name.localeCompare(b.name));
}

/**
 * The switches for `levels` levels of headings and for styles with other levels by their ids, where 0 leaves one out. A
 * range of headings can't leave one out, so then all are named.
 */
export function styleSwitches(
  choices: readonly StyleChoice[],
  levels: number,
  chosen: ReadonlyMap<string, number>,
): readonly string[] {
  const usual = ({ level }: StyleChoice) => (level <= levels ? level : 0);
  const levelOf = (style: StyleChoice) => chosen.get(style.id) ?? usual(style);
  const isHeading = ({ name }: StyleChoice) => /^heading [1-9]$/i.test(name);
  const hasRange = choices.filter(isHeading).every(style => levelOf(style) === usual(style));
  const named = choices.filter(
    style => levelOf(style) > 0 && (hasRange ? levelOf(style) !== usual(style) : true),
  );
  return [
    ...(hasRange ? [`\\o "1-${levels}"`] : []),
    ...(named.length > 0 ? [`\\t "${named.map(style => `${style.name},${levelOf(style)}`).join(',')}"`] : []),
  ];
}
