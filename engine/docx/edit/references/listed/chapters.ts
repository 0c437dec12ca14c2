// Chapters: what stands below a heading of one level.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';

export interface Chapter {
  /** Its heading's own, or else the how manieth it is. */
  readonly number: string;
  /** Where captions were counted anew last: at its heading, or at one of a level above. */
  readonly from: number;
}

/** The chapter in which a paragraph stands; nothing in front of the first one. */
export function chapterAt(
  document: WordEditingDocument,
  paragraph: number,
  level: number,
): Chapter | undefined {
  const styles = stylesOf(document.model);
  const levels = document.paragraphs
    .slice(0, paragraph + 1)
    .map(({ node }) => paragraphHeadingLevel(styles, node));
  const heading = levels.lastIndexOf(level);
  if (heading < 0) return undefined;
  const own = paragraphModel(document, heading)?.listNumbers?.ownNumber;
  return {
    number: own || String(levels.filter(each => each === level).length),
    from: levels.findLastIndex(each => each > 0 && each <= level),
  };
}
