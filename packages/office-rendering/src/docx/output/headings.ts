// What a PDF takes over from a Word document beside its pages: the headings as bookmarks, and the language.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { cellContent } from '#docx/model/table.ts';
import type { Heading } from '#painting/pdf/outline.ts';

const longestTitle = 500;

/** The headings of the main text in their order, with their numbers. */
export const headingsOf = ({ blocks }: WordDocumentModel): Heading[] =>
  paragraphsOf(blocks).flatMap(paragraph => {
    const { outlineLevel: level } = paragraph.style;
    const text = level === undefined ? '' : titleOf(paragraph);
    return text ? [{ address: paragraph.source.address, text, level: level! + 1 }] : [];
  });

/** The language of most of the text, as a tag; nothing where the document doesn't tell it. */
export function mainLanguage({ blocks, defaultLanguage }: WordDocumentModel): string | undefined {
  const lengths = new Map<string, number>();
  for (const { text, language = defaultLanguage } of paragraphsOf(blocks).flatMap(({ runs }) => runs)) {
    // Text that isn't to be proofed is marked with tags such as `x-none`.
    if (language && /^[a-z]{2,3}(-[a-z\d]{2,8})*$/i.test(language))
      lengths.set(language, (lengths.get(language) ?? 0) + text.length);
  }
  return [...lengths].sort(([, one], [, other]) => other - one)[0]?.[0];
}

const paragraphsOf = (blocks: readonly WordBlock[]): readonly WordParagraph[] =>
  blocks.flatMap(block =>
    block.kind === 'paragraph'
      ? [block]
      : block.rows.flatMap(({ cells }) => cells.flatMap(cell => paragraphsOf(cellContent(cell)))),
  );

const titleOf = ({ runs }: WordParagraph): string =>
  runs
    .filter(({ hidden }) => !hidden)
    .map(({ text }) => text)
    .join('')
    .replace(/[\s\uFFFC]+/g, ' ')
    .trim()
    .slice(0, longestTitle);
