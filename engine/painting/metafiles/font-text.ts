// Text that metafiles store in the old encoding of its font.
import { codePageOfCharset, decodeCodePage } from '#core/bytes/code-pages.ts';

/** The charset of whichever system drew the picture; its fonts tell which that was. */
const systemCharset = 1;
const pagesOfFonts: readonly (readonly [RegExp, number])[] = [
  [/yahei|simsun|simhei|dengxian|fangsong|kaiti/i, 936],
  [/mingliu|jhenghei|dfkai/i, 950],
  [/^ms (?:ui |p)?(?:gothic|mincho)|meiryo|^yu (?:gothic|mincho)/i, 932],
  [/malgun|gulim|dotum|batang/i, 949],
];

export function decodedText(bytes: Uint8Array, charset: number, family = ''): string {
  const byFont = charset === systemCharset && pagesOfFonts.find(([names]) => names.test(family))?.[1];
  return decodeCodePage(bytes, byFont || (codePageOfCharset(charset) ?? 1252)).replace(/\0+$/, '');
}
