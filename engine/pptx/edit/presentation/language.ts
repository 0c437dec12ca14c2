// The language that new text of a deck is in.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';

const languageTag = /^[A-Za-z]{2,3}(?:-[A-Za-z0-9]{2,8})*$/;

/** Whether a text names a language, such as `en-US`. */
export function isLanguageTag(text: string): boolean {
  return languageTag.test(text);
}

/** The deck's language: that of its first slide's text, else of its defaults. */
export function deckLanguage(builder: PptxBuilder): string {
  const [slide] = builder.getSlidePartPaths();
  const texts = [slide && builder.getPartXml(slide), builder.getPresentationXml()];
  return texts.map(text => firstLanguageIn(text ?? '')).find(lang => lang !== undefined) ?? 'en-US';
}

/** The language of a part's text, which new text beside it takes on; the deck's where it has none. */
export function languageBeside(builder: PptxBuilder, text: string): string {
  return firstLanguageIn(text) ?? deckLanguage(builder);
}

function firstLanguageIn(text: string): string | undefined {
  const found = /<a:(?:rPr|endParaRPr|defRPr)\b[^>]*?\slang="([^"]+)"/.exec(text)?.[1];
  return found !== undefined && isLanguageTag(found) ? found : undefined;
}
