// Capital and small letters, and the order in which a key goes through them.

export type LetterCase = 'upper' | 'lower' | 'toggle' | 'title' | 'sentence';

/** Letters keep their number, so that each stays in its run: "ß" has no capital of its own here. */
export const capitals = (text: string): string =>
  text.replace(/\p{L}/gu, letter => sameLength(letter, letter.toLocaleUpperCase()));

export const smallLetters = (text: string): string =>
  text.replace(/\p{L}/gu, letter => sameLength(letter, letter.toLocaleLowerCase()));

export const toggled = (letter: string): string =>
  letter === capitals(letter) ? smallLetters(letter) : capitals(letter);

const sameLength = (letter: string, other: string) => (other.length === letter.length ? other : letter);

/** Small letters, capitals at the beginnings, capitals throughout, and small letters again. */
export function nextCase(text: string): LetterCase {
  if (text === capitals(text)) return 'lower';
  if (text !== smallLetters(text)) return 'upper';
  return /[.!?]\s*$/.test(text) ? 'sentence' : 'title';
}
