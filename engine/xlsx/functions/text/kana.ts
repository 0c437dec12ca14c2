// Katakana in two widths. The narrow ones write a voice mark as a character of its own.

const voiceMarks = ['', '\uff9e', '\uff9f'];

/** By the wide character, the narrow one with its mark. Unicode itself knows which belong together. */
const narrowOf = new Map<string, string>();
for (let code = 0xff61; code <= 0xff9d; code++) {
  for (const mark of voiceMarks) {
    const narrow = String.fromCharCode(code) + mark;
    const wide = narrow.normalize('NFKC');
    if (wide.length === 1) narrowOf.set(wide, narrow);
  }
}
narrowOf.set('゛', '\uff9e');
narrowOf.set('゜', '\uff9f');

export function narrowKana(value: string): string {
  return value.replace(/[\u3001-\u30ff]/g, character => narrowOf.get(character) ?? character);
}

export function wideKana(value: string): string {
  return value.replace(/[\uff61-\uff9f]+/g, kana =>
    // A mark that follows no letter that it could change stands alone.
    kana.normalize('NFKC').replaceAll('\u3099', '゛').replaceAll('\u309a', '゜'),
  );
}

/** Both kana have the same order in Unicode, this far apart. */
const hiraganaToKatakana = 96;

const katakana = (value: string): string =>
  value.replace(/[\u3041-\u3096\u309d\u309e]/g, each =>
    String.fromCharCode(each.charCodeAt(0) + hiraganaToKatakana),
  );

const hiragana = (value: string): string =>
  value.replace(/[\u30a1-\u30f6\u30fd\u30fe]/g, each =>
    String.fromCharCode(each.charCodeAt(0) - hiraganaToKatakana),
  );

/** A reading in the script that its text asks for; the names are those of the file format. */
export function phoneticOfType(reading: string, script: string): string {
  switch (script) {
    case 'noConversion':
      return reading;
    case 'Hiragana':
      return hiragana(wideKana(reading));
    case 'halfwidthKatakana':
      return narrowKana(katakana(reading));
    default:
      return katakana(wideKana(reading));
  }
}
