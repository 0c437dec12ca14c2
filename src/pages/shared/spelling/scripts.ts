// Which letters a language is written in: a dictionary knows nothing of others, and typed text tells its language by them.

const scripts = [
  ...['Latn', 'Cyrl', 'Grek', 'Hebr', 'Arab', 'Deva', 'Beng', 'Guru', 'Gujr', 'Taml', 'Telu', 'Knda'],
  ...['Mlym', 'Sinh', 'Thai', 'Laoo', 'Khmr', 'Mymr', 'Tibt', 'Geor', 'Armn', 'Ethi', 'Hang', 'Hira'],
  ...['Kana', 'Hani'],
].map(name => [name, new RegExp(`\\p{Script=${name}}`, 'u')] as const);

/** Languages whose letters come from several scripts. */
const mixed: Readonly<Record<string, readonly string[]>> = {
  Jpan: ['Hira', 'Kana', 'Hani'],
  Kore: ['Hang', 'Hani'],
  Hans: ['Hani'],
  Hant: ['Hani'],
};

const scriptsByLanguage = new Map<string, readonly string[]>();

/** None for a tag that nobody knows: files may name any. */
function scriptsOf(language: string): readonly string[] {
  let found = scriptsByLanguage.get(language);
  if (found) return found;
  try {
    const { script = '' } = new Intl.Locale(language).maximize();
    found = mixed[script] ?? [script];
  } catch {
    found = [];
  }
  scriptsByLanguage.set(language, found);
  return found;
}

/** Nothing for digits, signs and blanks, which stand in any text. */
const scriptOf = (letter: string): string | undefined => scripts.find(([, test]) => test.test(letter))?.[0];

/** Whether the letters of a word are those of the language, as far as both are known. */
export function isWrittenIn(word: string, language: string): boolean {
  const script = scriptOf(word);
  const own = scriptsOf(language);
  return script === undefined || own.length === 0 || own.includes(script);
}

/** A piece of text; one without a language names none. */
export interface WrittenPiece {
  text: string;
  readonly language?: string;
}

/**
 * The text in pieces by the language that its letters belong to: the one around it where that has them, else the first of
 * `others` that does, else the one with most speakers. Signs go with the letters before them.
 */
export function piecesByLanguage(
  text: string,
  around: string | undefined,
  others: readonly string[],
): readonly WrittenPiece[] {
  const hasKana = /[\p{Script=Hira}\p{Script=Kana}]/u.test(text);
  const letters = Array.from(text, letter => {
    const script = scriptOf(letter);
    return { letter, script: script === 'Hani' && hasKana ? 'Hira' : script };
  });
  let written = letters.find(({ script }) => script)?.script;
  const pieces: WrittenPiece[] = [];
  for (const { letter, script } of letters) {
    written = script ?? written;
    const language = written ? languageFor(written, around, others) : around;
    const last = pieces.at(-1);
    if (last && last.language === language) last.text += letter;
    else pieces.push({ text: letter, ...(language && { language }) });
  }
  return pieces;
}

function languageFor(script: string, around: string | undefined, others: readonly string[]) {
  const fits = (language: string) => scriptsOf(language).includes(script);
  const stays = around === undefined ? script === 'Latn' : fits(around) || scriptsOf(around).length === 0;
  if (stays) return around;
  const { language, region } = new Intl.Locale(`und-${script}`).maximize();
  return others.find(fits) ?? `${language}-${region}`;
}
