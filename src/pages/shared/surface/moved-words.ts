// Blanks around text that is moved by the mouse: words take one along and find one where they come to stand.

export interface Paragraph {
  readonly text: string;
}

export interface TextPlace {
  readonly paragraph: number;
  readonly offset: number;
}

export interface TextStretch {
  readonly start: TextPlace;
  readonly end: TextPlace;
}

const isLetter = (character: string | undefined) => /[\p{L}\p{N}]/u.test(character ?? '');

/** Whether the stretch is one word or several, none of them cut. */
function isWords(paragraphs: readonly Paragraph[], { start, end }: TextStretch): boolean {
  const { text } = paragraphs[start.paragraph]!;
  const isEdge = (at: number) => isLetter(text[at - 1]) !== isLetter(text[at]);
  return (
    start.paragraph === end.paragraph &&
    isLetter(text[start.offset]) &&
    isLetter(text[end.offset - 1]) &&
    isEdge(start.offset) &&
    isEdge(end.offset)
  );
}

/** What goes with the stretch: words leave one blank between their neighbors, not two. */
export function withBlank(paragraphs: readonly Paragraph[], stretch: TextStretch): TextStretch {
  const { start, end } = stretch;
  const { text } = paragraphs[start.paragraph]!;
  if (!isWords(paragraphs, stretch)) return stretch;
  const { offset } = start;
  if (text[offset - 1] === ' ' && /^(?:[\s.,;:!?)]|$)/.test(text.slice(end.offset)))
    return { start: { ...start, offset: offset - 1 }, end };
  return offset === 0 && text[end.offset] === ' '
    ? { start, end: { ...end, offset: end.offset + 1 } }
    : stretch;
}

/** How many blanks the stretch needs before and behind it at its new place in another paragraph's text. */
export function missingBlanks(
  paragraphs: readonly Paragraph[],
  stretch: TextStretch,
  text: string,
  offset: number,
): readonly [before: number, after: number] {
  if (!isWords(paragraphs, stretch)) return [0, 0];
  return [Number(isLetter(text[offset - 1])), Number(isLetter(text[offset]))];
}

/** Finds a place again after edits before it. */
export function placeFromEnd(paragraphs: readonly Paragraph[], { paragraph, offset }: TextPlace) {
  const behind = paragraphs.length - paragraph;
  const tail = paragraphs[paragraph]!.text.length - offset;
  return (edited: readonly Paragraph[]): TextPlace => {
    const place = Math.max(0, edited.length - behind);
    return { paragraph: place, offset: Math.max(0, edited[place]!.text.length - tail) };
  };
}
