// The language that new text of a deck is in.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';

const languageTag = /^[A-Za-z]{2,3}(?:-[A-Za-z0-9]{2,8})*$/;

/** Whether a text names a language, such as `en-US`. */
export function isLanguageTag(text: string): boolean {
  return languageTag.test(text);
}

/** The deck's language: that of its first slides' text, else of its defaults. */
export function deckLanguage(builder: PptxBuilder): string {
  const [slide] = builder.getSlidePartPaths();
  const texts = [slide && builder.getPartXml(slide), builder.getPresentationXml()];
  for (const text of texts) {
    const found = /<a:(?:rPr|endParaRPr|defRPr)\b[^>]*?\slang="([^"]+)"/.exec(text ?? '')?.[1];
    if (found !== undefined && isLanguageTag(found)) return found;
  }
  return 'en-US';
}
