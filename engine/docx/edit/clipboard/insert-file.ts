// The text of another file, put in at the caret.

import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { isNote } from '#docx/edit/document/story-name.ts';
import { copiedSection, selectedSections, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { BODY } from '#docx/model/addresses.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { documentBlocks, endsSection, putBetween, putBlocks } from './paste-document.ts';

/** With styles, lists, notes, comments and pictures; sections keep their pages. Fails for other files, and in a note. */
export function insertFile(bytes: Uint8Array): WordCommand {
  const source = insertedFile(bytes);
  return edit => {
    const { document, range } = edit;
    if (isNote(document.story))
      throw new UserFacingError(tr('The text of a file can’t be put into a footnote or endnote.'));
    const blocks = documentBlocks(source)(edit);
    if (!blocks.some(endsSection)) return putBlocks(edit, blocks);
    const isBody =
      document.story.address === BODY && document.parentOf(range.start.paragraph) === document.body;
    if (isBody) return putBetween(edit, blocks, sectionBefore(edit));
    for (const block of blocks) dropSection(block);
    return putBlocks(edit, blocks);
  };
}

/** The text before the file would otherwise go onto the pages of the file's first section. */
const sectionBefore = (edit: WordEdit): LosslessNode =>
  copiedSection(writeSection(edit, selectedSections(edit)[0] ?? 0));

function dropSection(block: LosslessNode): void {
  const properties = first(block, 'pPr');
  for (const each of properties ? elements(properties, 'sectPr') : []) remove(properties!, each);
}

/** The package of a Word document. */
function insertedFile(bytes: Uint8Array): OfficePackage {
  const isNone = (cause?: unknown) => new UserFacingError(tr('The file is not a Word document'), { cause });
  let source: OfficePackage;
  let main: string;
  try {
    source = new OfficePackage(bytes);
    main = mainDocumentPart(source);
  } catch (error) {
    throw isNone(error);
  }
  if (first(first(storedTree(source, main)), 'body')) return source;
  throw isNone();
}
