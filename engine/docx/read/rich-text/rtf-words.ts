// What control words of rich text mean, as far as one word tells it.
import type { Alignment } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';
import type { WebLook, WebSide } from '#docx/model/web-content.ts';

/**
 * Words that stand for one character of the text itself.
 */
export const SIGNS: Readonly<Record<string, string>> = {
  tab: '\t',
  line: '\n',
  emdash: '—',
  endash: '–',
  lquote: '‘',
  rquote: '’',
  ldblquote: '“',
  rdblquote: '”',
  bullet: '•',
  emspace: '\u2003',
  enspace: '\u2002',
};
/**
 * Keyed by the sign after the backslash: a space that doesn't break, a hyphen that doesn't break,
 * and a soft hyphen.
 */
export const ESCAPED: Readonly<Record<string, string>> = { '~': '\u00a0', _: '\u2011', '-': '\u00ad' };
/**
 * `ql` is listed with undefined, so a lookup alone can't tell it from a word that isn't here; only
 * a test for the key can.
 */
export const ALIGNMENTS: Readonly<Record<string, Alignment | undefined>> = {
  ql: undefined,
  qc: 'center',
  qr: 'right',
  qj: 'both',
};
/**
 * Each names the field of the look that the word turns on or off.
 */
export const SWITCHES: Readonly<Record<string, keyof WebLook>> = {
  b: 'bold',
  i: 'italic',
  ul: 'underline',
  strike: 'strike',
  scaps: 'smallCaps',
  caps: 'capitals',
};
/** Of whatever kind it is. */
export const UNDERLINES = /^ul(?:d|db|w|th|wave|hwave|uldbwave|(?:th)?(?:ld|d)ash(?:d{1,2})?|thd)$/;
/**
 * Each word tells just one part of a stop, so parts have to be merged: `tqr` with `tldot` makes a
 * right-aligned stop led by dots.
 */
export const TABS: Readonly<Record<string, Partial<TabStop>>> = {
  tqr: { alignment: 'right' },
  tqc: { alignment: 'center' },
  tqdec: { alignment: 'decimal' },
  tldot: { leader: 'dot' },
  tlmdot: { leader: 'middleDot' },
  tlhyph: { leader: 'hyphen' },
  tlul: { leader: 'underscore' },
};

/** Twips become points. */
export const MEASURES: Readonly<Record<string, 'left' | 'right' | 'firstLine' | 'before' | 'after'>> = {
  li: 'left',
  ri: 'right',
  fi: 'firstLine',
  sb: 'before',
  sa: 'after',
};
/** Whose lines a word begins to tell, and on which sides. */
export const SIDES: Readonly<Record<string, Sides>> = {
  clbrdrt: { of: 'cell', sides: ['top'] },
  clbrdrl: { of: 'cell', sides: ['left'] },
  clbrdrb: { of: 'cell', sides: ['bottom'] },
  clbrdrr: { of: 'cell', sides: ['right'] },
  brdrt: { of: 'paragraph', sides: ['top'] },
  brdrl: { of: 'paragraph', sides: ['left'] },
  brdrb: { of: 'paragraph', sides: ['bottom'] },
  brdrr: { of: 'paragraph', sides: ['right'] },
  brdrbtw: { of: 'paragraph', sides: ['between'] },
  box: { of: 'paragraph', sides: ['top', 'left', 'bottom', 'right'] },
};
/**
 * `of` tells the two apart: only paragraphs have a line `between` them.
 */
export type Sides =
  | { readonly of: 'cell'; readonly sides: readonly WebSide[] }
  | { readonly of: 'paragraph'; readonly sides: readonly (WebSide | 'between')[] };
/**
 * The top has no entry, so a word for it finds nothing.
 */
export const CELL_ALIGNMENTS: Readonly<Record<string, 'center' | 'bottom'>> = {
  clvertalc: 'center',
  clvertalb: 'bottom',
};
/**
 * Only the style of a line; the words in `SIDES` tell where it stands.
 */
export const LINES: Readonly<Record<string, string>> = {
  brdrs: 'single',
  brdrth: 'thick',
  brdrdb: 'double',
  brdrdot: 'dotted',
  brdrdash: 'dashed',
};
/**
 * The older numbering words give their format by name, where `levelnfc` gives a code; the results
 * are the same names that `rtf-names.ts` uses.
 */
export const OLDER_FORMATS: Readonly<Record<string, string>> = {
  pnlvlblt: 'bullet',
  pndec: 'decimal',
  pnucrm: 'upperRoman',
  pnlcrm: 'lowerRoman',
  pnucltr: 'upperLetter',
  pnlcltr: 'lowerLetter',
};

/** Destinations without a mark of their own whose text isn't that of the document. */
export const OTHERS = new Set(
  'info annotation pntext listtext nonshppict object xe tc rxe txe private revtbl filetbl nonesttables sp shprslt'.split(
    ' ',
  ),
);
