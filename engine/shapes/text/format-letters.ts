// Gives the letters of a shape's text another look.
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { nextFontSize } from '#drawing/text/font-steps.ts';
import { type CharacterChange, changeCharacters } from '#drawing/write/characters.ts';

export interface LetterChange {
  readonly look?: CharacterChange | undefined;
  /** To the next larger or smaller size: all letters from their own. */
  readonly grows?: 1 | -1 | undefined;
}

const hasLook = new Set(['r', 'fld', 'br']);
const plainColors = { color: (color: string) => color };

/** `size` is that of letters that state none, in points. Without `pieces`, what is typed next looks so, too. */
export function formatParagraph(
  paragraph: LosslessNode,
  { look, grows }: LetterChange,
  size: number,
  pieces?: readonly LosslessNode[],
): void {
  const format = (properties: LosslessNode) => {
    const stated = Number(attribute(properties, 'sz') ?? size * 100) / 100;
    const grown = grows && { fontSize: nextFontSize(stated, grows) };
    changeCharacters(properties, { ...look, ...grown }, plainColors);
  };
  for (const piece of pieces ?? elements(paragraph))
    if (hasLook.has(localName(piece))) format(ensure(piece, 'a:rPr'));
  if (!pieces) format(ensure(paragraph, 'a:endParaRPr'));
}
