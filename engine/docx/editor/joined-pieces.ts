// Copied pieces, one below the other.
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { WordEditorSession } from './editor-session.ts';

/** One small document of two, as `copiedDocument` gives them; the second one begins a paragraph of its own. */
export function joinPieces(piece: Uint8Array, next: Uint8Array): Uint8Array {
  const session = new WordEditorSession(parseDocx(piece));
  const { focus } = wholeStory(session.document);
  session.select(caretAt(focus.paragraph, focus.offset));
  if (focus.offset > 0) session.run('', newParagraph);
  session.run('', pasteDocument(new OfficePackage(next)));
  return copiedDocument(session.document, wholeStory(session.document));
}
