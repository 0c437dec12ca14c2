// Choices that slides and Word documents offer alike, with the names that people know them by.
import { tr } from '#types/tr.ts';

/** Where objects are aligned: side, name and icon. */
export const alignSides = [
  ['left', tr('Align Left'), 'AlignLeft'],
  ['center', tr('Align Center'), 'AlignCenterHorizontal'],
  ['right', tr('Align Right'), 'AlignRight'],
  ['top', tr('Align Top'), 'AlignTop'],
  ['middle', tr('Align Middle'), 'AlignCenterVertical'],
  ['bottom', tr('Align Bottom'), 'AlignBottom'],
] as const;

/** Capital and small letters. */
export const letterCases = [
  ['sentence', tr('Sentence case.')],
  ['lower', tr('lowercase')],
  ['upper', tr('UPPERCASE')],
  ['title', tr('Capitalize Each Word')],
  ['toggle', tr('tOGGLE cASE')],
] as const;
