// The text of another file, put in at the caret.

import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { isNote } from '#docx/edit/document/story-name.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { documentBlocks, putBlocks } from './paste-document.ts';

/**
 * With styles, lists, notes, comments and pictures; sections keep their pages, and text behind the caret its paragraph.
 * Fails for other files, and in a note.
 */
export function insertFile(bytes: Uint8Array): WordCommand {
  const source = insertedFile(bytes);
  return edit => {
    if (isNote(edit.document.story))
      throw new UserFacingError(tr('The text of a file can’t be put into a footnote or endnote.'));
    const { end } = edit.range;
    const hasTextBehind = end.offset < edit.document.paragraph(end.paragraph)!.text.length;
    const blocks = documentBlocks(source)(edit);
    return putBlocks(edit, hasTextBehind ? [...blocks, emptyParagraph(edit.prefix)] : blocks);
  };
}

/** The package of a Word document. */
function insertedFile(bytes: Uint8Array): OfficePackage {
  const isNone = (cause?: unknown) => new UserFacingError(tr('The file is not a Word document'), { cause });
  let source: OfficePackage;
  let main: string;
  try {
    source = new OfficePackage(bytes);
    main = mainDocumentPart(source);
    // Text that uses words defined in its own file would break the one that it comes into.
    source.xml(main);
  } catch (error) {
    throw isNone(error);
  }
  if (first(first(storedTree(source, main)), 'body')) return source;
  throw isNone();
}
