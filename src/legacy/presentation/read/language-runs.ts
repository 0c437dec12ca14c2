// The languages of texts, which lists beside the looks of letters name.

import { languageNumbered } from '#formats/locale/language-ids.ts';
import { tried, u32 } from '#legacy/shared/bytes.ts';
import { StatedProperties } from './stated-properties.ts';

interface LanguageAt {
  readonly language?: string;
  readonly end: number;
}

export interface LanguageRun {
  /** The letter behind its last one. */
  readonly to: number;
  readonly language?: string;
}

const LANGUAGE = 1;
const TAGS = 9;

export function readLanguage(data: Uint8Array, start: number): LanguageAt {
  const stored = new StatedProperties(data, start);
  stored.word(0);
  const code = stored.word(LANGUAGE);
  const language = code === undefined ? undefined : languageNumbered(code);
  for (const bit of [2, 6]) stored.word(bit);
  stored.value(5, 4, u32);
  if (stored.has(TAGS)) stored.at += 4 + u32(data, stored.at) * 4;
  return { ...(language && { language }), end: stored.at };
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
