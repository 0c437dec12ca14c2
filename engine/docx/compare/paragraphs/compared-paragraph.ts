// A paragraph as it is compared: its items, each with the characters that it counts for.
import { attribute } from '#core/lossless/attributes.ts';
import { textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { wentTracked } from '#docx/compare/reviewers/tracked-blocks.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { isBesideText } from '#docx/edit/review/changed-items.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import type { ObjectPlace, ObjectSigns } from './object-signs.ts';

export interface ComparedItem {
  readonly item: PlacedItem;
  /** A text's own characters; the sign of an object as often as the object is long; nothing for what isn't compared. */
  readonly text: string;
  /** Its place in the compared text. */
  readonly from: number;
  readonly to: number;
}

export interface ComparedParagraph {
  readonly text: string;
  readonly items: readonly ComparedItem[];
  /** Somebody deleted the paragraph's end while changes were tracked. */
  readonly isEndDeleted: boolean;
}

/** As it reads with its tracked changes accepted, or as it was before them. */
export type TextView = 'final' | 'base';

/** Names a tracked change, alike in each copy of a document. */
export const recordKey = (record: LosslessNode): string =>
  [localName(record), attribute(record, 'author'), attribute(record, 'date')].join(' ');

/** The tracked changes of a paragraph's text. */
export const recordKeys = ({ items }: ComparedParagraph): ReadonlySet<string> =>
  new Set(items.flatMap(({ item }) => item.wrappers.filter(isRecord).map(recordKey)));

const isRemoved = ({ wrappers }: InlineItem, view: TextView, accepted: ReadonlySet<string>) =>
  wrappers.some(each => {
    const isBefore = view === 'base' && !(accepted.size > 0 && accepted.has(recordKey(each)));
    return (isBefore ? /(?:^|:)(?:ins|moveTo)$/ : /(?:^|:)(?:del|moveFrom)$/).test(each.name);
  });

/** `accepted` names changes that count also in the text as it was before the others. */
export function comparedParagraph(
  paragraph: LosslessNode,
  signs: ObjectSigns,
  place: ObjectPlace,
  view: TextView = 'final',
  accepted: ReadonlySet<string> = new Set(),
): ComparedParagraph {
  let text = '';
  const items = positioned(flattenInline(paragraph)).map((item): ComparedItem => {
    const own = isRemoved(item, view, accepted) ? '' : countedText(item, signs, place);
    const from = text.length;
    text += own;
    return { item, text: own, from, to: text.length };
  });
  return { text, items, isEndDeleted: wentTracked(paragraph) };
}

function countedText(item: InlineItem, signs: ObjectSigns, place: ObjectPlace): string {
  const isAlone = isBesideText(item);
  if (!isAlone && !item.atomic) return item.text;
  const length = isAlone ? 1 : item.text.length;
  if (length === 0) return '';
  const sign = isAlone ? undefined : shownByField(item);
  return (sign === undefined ? signs.signOf([item.node], place) : signs.signFor(sign)).repeat(length);
}

/** Two fields that show the same are the same: programs give the places that they lead to other names with each update. */
function shownByField(item: InlineItem): string | undefined {
  if (item.text.includes(OBJECT_CHARACTER)) return undefined;
  const code = codePieces(item)?.[0] ?? deletedCode(item);
  return typeof code === 'string' ? `${code.trim().split(/\s/, 1)[0]} ${item.text}` : undefined;
}

function deletedCode({ parts = [] }: InlineItem): string | undefined {
  const code = parts.flatMap(({ node }) => walk(node, 'delInstrText'));
  return code.length > 0 ? code.map(textContent).join('') : undefined;
}

/** The items, cut so that none crosses one of the places in the compared text. */
export function cutItems(
  { items }: ComparedParagraph,
  places: readonly number[],
  prefix: string,
  nextId?: () => string,
): readonly ComparedItem[] {
  const cuts = [...new Set(places)].sort((a, b) => a - b);
  let next = 0;
  return items.flatMap(whole => {
    const { item, text, from, to } = whole;
    while (next < cuts.length && cuts[next]! <= from) next++;
    const inside: number[] = [];
    for (let at = next; at < cuts.length && cuts[at]! < to; at++) inside.push(cuts[at]! - from);
    if (inside.length === 0) return [whole];
    let passed = 0;
    return splitItems([item], inside, prefix, nextId).map((part): ComparedItem => {
      const start = passed;
      passed += part.text.length;
      return {
        item: { ...part, start: item.start + start, end: item.start + passed },
        text: text.slice(start, passed),
        from: from + start,
        to: from + passed,
      };
    });
  });
}
