// Which paragraphs a table of contents lists, and how deep each one stands.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { child } from '#core/xml/node.ts';
import { argument, fieldTokens, hasSwitch } from '#docx/read/fields/field-code.ts';
import { valOf } from '#docx/read/markup.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';

/** 1 to 9; 0 for a style that no heading has. The names of built-in styles are the same in all languages. */
export function styleHeadingLevel(styles: StyleResolver, id: string | undefined): number {
  if (id === undefined) return 0;
  if (!styles.style(id, 'paragraph')) return Number(/^heading([1-9])$/i.exec(id)?.[1] ?? 0);
  for (const { id: own } of styles.chain(id, 'paragraph').toReversed()) {
    const style = styles.style(own, 'paragraph');
    const named = /^heading ([1-9])$/i.exec(valOf(style, 'name') ?? '')?.[1];
    if (named) return Number(named);
    const outline = valOf(child(style, 'pPr'), 'outlineLvl');
    if (outline !== undefined) return levelOf(outline);
  }
  return 0;
}

/** Outline level 9 is body text. */
const levelOf = (outline: string): number => (Number(outline) < 9 ? Number(outline) + 1 : 0);

const styleIdOf = (paragraph: LosslessNode) => attribute(first(first(paragraph, 'pPr'), 'pStyle'), 'val');

/** What the paragraph says itself counts before its style. */
export function paragraphHeadingLevel(styles: StyleResolver, paragraph: LosslessNode): number {
  const own = attribute(first(first(paragraph, 'pPr'), 'outlineLvl'), 'val');
  return own === undefined ? styleHeadingLevel(styles, styleIdOf(paragraph)) : levelOf(own);
}

export interface Levels {
  readonly from: number;
  readonly to: number;
}

/** Two levels with a hyphen between them; all of them where nothing else is said. */
export function levelsOf(text: string | undefined): Levels {
  const [, from, to] = /^\s*([1-9])\s*-\s*([1-9])\s*$/.exec(text ?? '') ?? [];
  return from && to ? { from: Number(from), to: Number(to) } : { from: 1, to: 9 };
}

/** Tells the levels whose entries go without a page number: those that `\n` names, or all of them. Captions count as 1. */
export function unnumberedLevels(code: string): (level: number) => boolean {
  if (!hasSwitch(fieldTokens(code), 'n')) return () => false;
  const { from, to } = levelsOf(argument(code, 'n'));
  return level => Math.max(1, level) >= from && level <= to;
}

/** The styles that a `\t` switch lists with their levels. */
export function styleLevelsOf(code: string): ReadonlyMap<string, number> {
  const pieces = (argument(code, 't') ?? '').split(/[,;]/).map(each => each.trim());
  const pairs = Array.from({ length: Math.floor(pieces.length / 2) }, (_, at) =>
    pieces.slice(at * 2, at * 2 + 2),
  );
  return new Map(
    pairs.flatMap(([name, level]) =>
      name && /^[1-9]$/.test(level!) ? [[name.toLowerCase(), Number(level)] as const] : [],
    ),
  );
}

/** Tells for each paragraph the level of its entry, as the table's field asks for it; 0 for all that isn't listed. */
export function entryLevels(code: string, styles: StyleResolver): (paragraph: LosslessNode) => number {
  const tokens = fieldTokens(code).map(each => each.toLowerCase());
  const has = (name: string) => tokens.includes(`\\${name}`);
  const levels = levelsOf(argument(code, 'o'));
  const named = styleLevelsOf(code);
  const isListed = (level: number) => level >= levels.from && level <= levels.to;
  return paragraph => {
    const id = styleIdOf(paragraph);
    const name = id && (valOf(styles.style(id, 'paragraph'), 'name') ?? id).toLowerCase();
    const chosen = name === undefined ? undefined : named.get(name);
    if (chosen !== undefined) return chosen;
    const style = has('o') ? styleHeadingLevel(styles, id) : 0;
    if (isListed(style)) return style;
    const outline = has('u') ? paragraphHeadingLevel(styles, paragraph) : 0;
    return isListed(outline) ? outline : 0;
  };
}
