// The references by which web pages write characters.

const entities: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: '\u00a0',
  shy: '\u00ad',
  copy: '©',
  reg: '®',
  trade: '™',
  hellip: '…',
  ndash: '–',
  mdash: '—',
  lsquo: '‘',
  rsquo: '’',
  sbquo: '‚',
  ldquo: '“',
  rdquo: '”',
  bdquo: '„',
  laquo: '«',
  raquo: '»',
  bull: '•',
  middot: '·',
  deg: '°',
  plusmn: '±',
  times: '×',
  divide: '÷',
  frac12: '½',
  frac14: '¼',
  frac34: '¾',
  euro: '€',
  pound: '£',
  yen: '¥',
  cent: '¢',
  sect: '§',
  para: '¶',
  micro: 'µ',
  larr: '←',
  uarr: '↑',
  rarr: '→',
  darr: '↓',
  harr: '↔',
  minus: '−',
  asymp: '≈',
  ne: '≠',
  le: '≤',
  ge: '≥',
  infin: '∞',
  check: '✓',
  ensp: '\u2002',
  emsp: '\u2003',
  thinsp: '\u2009',
  zwnj: '\u200c',
  zwj: '\u200d',
  szlig: 'ß',
  auml: 'ä',
  ouml: 'ö',
  uuml: 'ü',
  agrave: 'à',
  aacute: 'á',
  acirc: 'â',
  atilde: 'ã',
  aring: 'å',
  aelig: 'æ',
  ccedil: 'ç',
  egrave: 'è',
  eacute: 'é',
  ecirc: 'ê',
  euml: 'ë',
  igrave: 'ì',
  iacute: 'í',
  icirc: 'î',
  iuml: 'ï',
  ntilde: 'ñ',
  ograve: 'ò',
  oacute: 'ó',
  ocirc: 'ô',
  otilde: 'õ',
  oslash: 'ø',
  ugrave: 'ù',
  uacute: 'ú',
  ucirc: 'û',
};

/** The text with its HTML character references replaced; unknown ones stay as they are written. */
export function decodeHtmlEntities(text: string): string {
  // The text is gone through once, so what a replacement yields is not read again: `&amp;lt;`
  // becomes `&lt;` and not `<`. Names may hold digits after their first letter, as `frac12` does.
  return text.replace(/&(?:#x([0-9a-f]+)|#(\d+)|([a-z]\w*));/gi, (whole, hex, decimal, name) => {
    if (name !== undefined) return named(name) ?? whole;
    const code = hex === undefined ? Number(decimal) : Number.parseInt(hex, 16);
    // `String.fromCodePoint` throws above 0x10FFFF, so the range is checked first. `&#65;` and
    // `&#x41;` both give 65 and so "A", while `&#0;` and `&#1114112;` stay as written.
    return code >= 1 && code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });
}

/** `Auml` is the capital of `auml`. */
function named(name: string): string | undefined {
  // The exact name was not kept as a key for capitals, so `Auml` is looked up as `auml` and its
  // "ä" raised to "Ä"; signs without case, as in `AMP`, come out unchanged.
  const key = name.toLowerCase();
  // Without the check for own keys, `&constructor;` would find what every object inherits instead
  // of staying as written.
  if (!Object.hasOwn(entities, key)) return undefined;
  return key === name ? entities[key] : entities[key]!.toUpperCase();
}
