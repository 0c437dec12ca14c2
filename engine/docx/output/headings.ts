// What a PDF takes over from a Word document beside its pages: the headings as bookmarks, and the language.
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { cellContent } from '#docx/model/table.ts';
import { mostUsedLanguage } from '#painting/pdf/document-info.ts';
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
export const mainLanguage = ({ blocks, defaultLanguage }: WordDocumentModel): string | undefined =>
  mostUsedLanguage(
    paragraphsOf(blocks).flatMap(({ runs }) =>
      runs.map(({ text, language = defaultLanguage }) => ({ text, language })),
    ),
  );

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
