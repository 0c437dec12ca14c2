// Fields of old Word files. The text holds their codes in the language of the program that wrote them; a table tells the
// kind of each by a number.
import { plexEntries } from './plex.ts';

const names: Readonly<Record<number, string>> = {
  3: 'REF',
  5: 'FTNREF',
  6: 'SET',
  7: 'IF',
  8: 'INDEX',
  10: 'STYLEREF',
  12: 'SEQ',
  13: 'TOC',
  14: 'INFO',
  15: 'TITLE',
  16: 'SUBJECT',
  17: 'AUTHOR',
  18: 'KEYWORDS',
  19: 'COMMENTS',
  20: 'LASTSAVEDBY',
  21: 'CREATEDATE',
  22: 'SAVEDATE',
  23: 'PRINTDATE',
  24: 'REVNUM',
  25: 'EDITTIME',
  26: 'NUMPAGES',
  27: 'NUMWORDS',
  28: 'NUMCHARS',
  29: 'FILENAME',
  30: 'TEMPLATE',
  31: 'DATE',
  32: 'TIME',
  33: 'PAGE',
  34: '=',
  35: 'QUOTE',
  36: 'INCLUDE',
  37: 'PAGEREF',
  38: 'ASK',
  39: 'FILLIN',
  40: 'DATA',
  41: 'NEXT',
  42: 'NEXTIF',
  43: 'SKIPIF',
  44: 'MERGEREC',
  45: 'DDE',
  46: 'DDEAUTO',
  47: 'GLOSSARY',
  48: 'PRINT',
  49: 'EQ',
  50: 'GOTOBUTTON',
  51: 'MACROBUTTON',
  52: 'AUTONUMOUT',
  53: 'AUTONUMLGL',
  54: 'AUTONUM',
  55: 'IMPORT',
  56: 'LINK',
  57: 'SYMBOL',
  58: 'EMBED',
  59: 'MERGEFIELD',
  60: 'USERNAME',
  61: 'USERINITIALS',
  62: 'USERADDRESS',
  63: 'BARCODE',
  64: 'DOCVARIABLE',
  65: 'SECTION',
  66: 'SECTIONPAGES',
  67: 'INCLUDEPICTURE',
  68: 'INCLUDETEXT',
  69: 'FILESIZE',
  70: 'FORMTEXT',
  71: 'FORMCHECKBOX',
  72: 'NOTEREF',
  73: 'TOA',
  75: 'MERGESEQ',
  79: 'AUTOTEXT',
  80: 'COMPARE',
  81: 'ADDIN',
  83: 'FORMDROPDOWN',
  84: 'ADVANCE',
  85: 'DOCPROPERTY',
  87: 'CONTROL',
  88: 'HYPERLINK',
  89: 'AUTOTEXTLIST',
  90: 'LISTNUM',
  91: 'HTMLCONTROL',
  92: 'BIDIOUTLINE',
  93: 'ADDRESSBLOCK',
  94: 'GREETINGLINE',
  95: 'SHAPE',
};

const begin = 0x13;
const end = 0x15;
const lockedFlag = 0x10;

export interface Field {
  /** Of a field that begins here; nothing for a kind without a name. */
  readonly name: string | undefined;
  /** It isn't to be updated. */
  readonly isLocked: boolean;
}

/** The fields of a story by where they begin; `base` is the story's first position. */
export function readFields(plc: Uint8Array, base: number): ReadonlyMap<number, Field> {
  const fields = new Map<number, Field>();
  const open: number[] = [];
  for (const { start, data } of plexEntries(plc, 2)) {
    const kind = data[0]! & 31;
    if (kind === begin) {
      open.push(base + start);
      fields.set(base + start, { name: names[data[1]!], isLocked: false });
    } else if (kind === end) {
      const begun = open.pop();
      const isLocked = (data[1]! & lockedFlag) !== 0;
      if (begun !== undefined && isLocked) fields.set(begun, { ...fields.get(begun)!, isLocked });
    }
  }
  return fields;
}
