// Capital and small letters, and the order in which a key goes through them.

export type LetterCase = 'upper' | 'lower' | 'toggle' | 'title' | 'sentence';

/** Small letters, capitals at the beginnings, capitals throughout, and small letters again. */
export function nextCase(text: string): LetterCase {
  if (text === text.toLocaleUpperCase()) return 'lower';
  if (text !== text.toLocaleLowerCase()) return 'upper';
  return /[.!?]\s*$/.test(text) ? 'sentence' : 'title';
}
