// The languages of texts, which lists beside the looks of letters name.
import { tried, u16, u32 } from '#legacy/bytes.ts';
import { languageTag } from '#legacy/languages.ts';

interface LanguageAt {
  readonly language?: string;
  readonly end: number;
}

export interface LanguageRun {
  /** The letter behind its last one. */
  readonly to: number;
  readonly language?: string;
}

/** Properties of which each has a bit of the mask and so many bytes, in this order. */
const LANGUAGE = 1;
const properties = [
  [0, 2],
  [LANGUAGE, 2],
  [2, 2],
  [6, 2],
  [5, 4],
] as const;
const TAGS = 9;

export function readLanguage(data: Uint8Array, start: number): LanguageAt {
  const mask = u32(data, start);
  const has = (bit: number) => ((mask >>> bit) & 1) === 1;
  let at = start + 4;
  let language: string | undefined;
  for (const [bit, bytes] of properties) {
    if (!has(bit)) continue;
    if (bit === LANGUAGE) language = languageTag(u16(data, at));
    at += bytes;
  }
  if (has(TAGS)) at += 4 + u32(data, at) * 4;
  return { ...(language && { language }), end: at };
}

/** As far as they can be read; neighbors in one language are one run. */
export function readLanguages(data: Uint8Array): readonly LanguageRun[] {
  const runs: LanguageRun[] = [];
  tried(() => {
    for (let at = 0, to = 0; at < data.length; ) {
      to += u32(data, at);
      const { language, end } = readLanguage(data, at + 4);
      if (runs.length > 0 && runs.at(-1)!.language === language) runs.pop();
      runs.push({ to, ...(language && { language }) });
      at = end;
    }
  });
  return runs;
}
