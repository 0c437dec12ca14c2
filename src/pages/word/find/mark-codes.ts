// Marks for indexes and tables of contents: while pages show them, a search reads their codes as text, too. Whoever
// translates a document translates its index that way.
import { walkShared } from '#core/lossless/find.ts';
import { anyLocalName } from '#core/lossless/node.ts';
import type { StoryParagraph } from '#docx/edit/document/story-paragraphs.ts';
import { bracedCode, codePieces, isBalanced } from '#docx/edit/references/fields/code-pieces.ts';
import { writeFieldCode } from '#docx/edit/references/fields/field-commands.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type FoundText, findIn } from './searched-text.ts';

/** A stretch of a mark's code; `item` is the mark's number among the items of its paragraph. */
export interface MarkStretch {
  readonly item: number;
  readonly code: string;
  readonly from: number;
  readonly to: number;
}

/** Where the mark stands, which has no width in the text, and what was found in its code. */
export interface FoundInMark extends FoundText {
  readonly mark: MarkStretch;
}

export function findInMarks(paragraphs: readonly StoryParagraph[], pattern: RegExp): readonly FoundInMark[] {
  return paragraphs.flatMap((own, paragraph) => {
    if (walkShared(own.node, 'instrText').length === 0) return [];
    return positioned(flattenInline(own.node)).flatMap((item, at) => {
      const pieces = item.marker && item.parts ? codePieces(item) : undefined;
      const isDeleted = item.parts?.some(({ wrappers }) =>
        wrappers.some(each => anyLocalName(each, ['del'])),
      );
      const code = pieces && !isDeleted ? bracedCode(pieces).trim() : '';
      if (!/^(?:XE|TA|TC)\b/i.test(code)) return [];
      const place = { paragraph, offset: item.start };
      return findIn([{ ...own, text: code }], pattern, false).map(({ start, end, groups }) => {
        const mark = { item: at, code, from: start.offset, to: end.offset };
        return { start: place, end: place, groups, mark };
      });
    });
  });
}

/** Puts a text in the place of each stretch; they are in the order in which they were found. */
export const replaceInMarks =
  (found: readonly (Pick<FoundInMark, 'start' | 'mark'> & { readonly text: string })[]): WordCommand =>
  edit => {
    const marks = Map.groupBy(found, ({ start, mark }) => `${start.paragraph} ${mark.item}`);
    for (const own of marks.values()) {
      const { start, mark } = own[0]!;
      const code = own.reduceRight(
        (now, { mark: { from, to }, text }) => now.slice(0, from) + text + now.slice(to),
        mark.code,
      );
      if (!isBalanced(code)) throw new UserFacingError(tr('Each brace needs its other one.'));
      writeFieldCode(edit, { paragraph: start.paragraph, item: mark.item }, code);
    }
    return undefined;
  };
