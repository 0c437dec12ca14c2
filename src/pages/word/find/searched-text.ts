// The text of a story as a search reads it: paragraphs end with a sign, and objects are told apart.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { StoryParagraph } from '#docx/edit/document/story-paragraphs.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { marks, paragraphEnd } from './search-pattern.ts';

export interface FoundText {
  readonly start: WordPosition;
  readonly end: WordPosition;
  /** The whole match, and what its groups hold. */
  readonly groups: readonly (string | undefined)[];
}

/** Every match in document order. Of the last paragraph, the end can't be found. */
export function findIn(
  paragraphs: readonly StoryParagraph[],
  pattern: RegExp,
  overParagraphs: boolean,
): readonly FoundText[] {
  if (!overParagraphs)
    return paragraphs.flatMap((paragraph, index) =>
      matchesIn(searchedText(paragraph), pattern).map(match => {
        const start = { paragraph: index, offset: match.index };
        return { start, end: { ...start, offset: match.index + match[0].length }, groups: [...match] };
      }),
    );
  const starts: number[] = [];
  let text = '';
  for (const paragraph of paragraphs) {
    starts.push(text.length);
    text += searchedText(paragraph) + paragraphEnd;
  }
  let paragraph = 0;
  /** Asked from the beginning of the text to its end. */
  const placeOf = (at: number): WordPosition => {
    while (starts[paragraph + 1]! <= at) paragraph++;
    return { paragraph, offset: at - starts[paragraph]! };
  };
  return matchesIn(text, pattern)
    .filter(match => match.index + match[0].length < text.length)
    .map(match => ({
      start: placeOf(match.index),
      end: placeOf(match.index + match[0].length),
      groups: [...match],
    }));
}

/** A pattern such as `*` also matches nothing, between any two letters. */
const matchesIn = (text: string, pattern: RegExp): readonly RegExpExecArray[] =>
  [...text.matchAll(pattern)].filter(([found]) => found !== '');

const withSigns = remembered((node: LosslessNode): string => {
  const signs = positioned(flattenInline(node)).map(item =>
    item.text === OBJECT_CHARACTER ? (signOf(item.node) ?? item.text) : item.text,
  );
  return signs.join('');
});

function searchedText({ node, text }: StoryParagraph): string {
  return text.includes(OBJECT_CHARACTER) ? withSigns(node) : text;
}

function signOf(run: LosslessNode): string | undefined {
  const part = elements(run).find(each => localName(each) !== 'rPr');
  switch (part && localName(part)) {
    case 'br':
      return attribute(part, 'type') === 'column' ? marks.columnBreak : marks.pageBreak;
    case 'footnoteReference':
      return marks.footnote;
    case 'endnoteReference':
      return marks.endnote;
    case 'drawing':
    case 'pict':
    case 'AlternateContent':
      return marks.picture;
    default:
      return undefined;
  }
}
