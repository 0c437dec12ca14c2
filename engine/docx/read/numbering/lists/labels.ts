// A list label's text, and the shorter forms by which fields refer to it.
import type { XmlNode } from '#core/xml/node.ts';
import type { ListNumberTexts } from '#docx/model/paragraph.ts';
import { valOf } from '#docx/read/markup.ts';
import { formatCounter } from '#docx/read/numbering/counters/list-counters.ts';
import { isLegal, levelFormat, showsCounter } from './levels.ts';

/** A piece of a label: a counter, or text of the label itself. */
export interface LabelPart {
  readonly text: string;
  readonly literal?: boolean;
}

/** What labels ask of the list they belong to. */
export interface LabelSource {
  readonly level: (level: number) => XmlNode | undefined;
  readonly counter: (level: number) => number;
}

/** The label of a level: its text with the counters that it names. */
export function labelParts(definition: XmlNode | undefined, source: LabelSource): LabelPart[] {
  const text = valOf(definition, 'lvlText') ?? '';
  if (levelFormat(definition) === 'bullet') return text ? [{ text, literal: true }] : [];
  const legal = isLegal(definition);
  const parts: LabelPart[] = [];
  for (const piece of text.split(/(%[1-9])/)) {
    if (piece === '') continue;
    if (!/^%[1-9]$/.test(piece)) {
      parts.push({ text: piece, literal: true });
      continue;
    }
    const level = Number(piece[1]) - 1;
    const named = source.level(level);
    if (named !== undefined && !showsCounter(named)) continue;
    const format = legal ? 'decimal' : levelFormat(named);
    const value = source.counter(level);
    parts.push({ text: formatCounter(value, format) ?? String(value) });
  }
  return parts;
}

const joined = (parts: readonly LabelPart[]) => parts.map(part => part.text).join('');

/** Marks at a label's end that a reference leaves out. */
const trailingNumberText = /[\s.:]+$/;

/** The paragraph's number by itself, and with the levels above that its own label leaves out. */
export function listNumbers(own: readonly LabelPart[], level: number, source: LabelSource): ListNumberTexts {
  const chain = [own];
  let lowest = level;
  let text = valOf(source.level(level), 'lvlText') ?? '';
  for (let step = 0; step < 9; step++) {
    const named = [...text.matchAll(/%([1-9])/g)].map(found => Number(found[1]) - 1);
    const above = Math.min(lowest, ...named) - 1;
    if (above < 0) break;
    const definition = source.level(above);
    text = valOf(definition, 'lvlText') ?? '';
    lowest = above;
    if (definition !== undefined && showsCounter(definition) && text !== '') {
      chain.unshift(labelParts(definition, source));
    }
  }
  const all = chain.flat();
  return {
    own: joined(own).replace(trailingNumberText, ''),
    full: joined(all).replace(trailingNumberText, ''),
    ownNumber: numberOnly(own),
    fullNumber: numberOnly(all),
  };
}

const OPENING: Readonly<Record<string, string>> = { ')': '(', ']': '[' };

/** A label without its words and the marks around it: "Chapter 2:" gives "2", "3.02(a)" stays. */
function numberOnly(parts: readonly LabelPart[]): string {
  let text = parts
    .map(part => (part.literal ? part.text.replace(/[\p{L}\s]/gu, '') : part.text))
    .join('')
    .replace(/^[([]+/, '');
  while (text !== '') {
    const last = text.at(-1)!;
    const body = text.slice(0, -1);
    const opening = OPENING[last];
    if (opening !== undefined) {
      if (count(body, opening) > count(body, last)) break;
    } else if (!/[\s.:–—-]/.test(last)) break;
    text = body;
  }
  return text;
}

const count = (text: string, character: string) => text.split(character).length - 1;
