// The Spike: pieces cut from several places, to be put in one. It is an AutoText, which any document can take.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { joinPieces } from '#docx/editor/joined-pieces.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { AutoTextEntry } from '#shared/channels/documents/word-stores.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { dropAutoText, keepAutoText, readAutoTexts } from './auto-texts.ts';
import { previewOf } from './insert-auto-text.ts';

/**
 * Not just a label: the entry is stored under this name and found by it.
 */
const name = tr('Spike');

/**
 * Reads anew each time, so what another window has put on the Spike is taken into account.
 */
async function spike(): Promise<AutoTextEntry | undefined> {
  return (await readAutoTexts()).find(each => each.kind === 'text' && each.name === name);
}

/** What was cut or taken last: the next one waits for it. */
let last: Promise<unknown> = Promise.resolve();

/**
 * Keeping a piece reads the list, changes it and writes it back. Two quick cuts at once could both
 * start from the same list and lose one piece, so each waits for the one before. The caller gets a
 * failure through `done`, while `last` swallows it and the next work still runs.
 */
function inTurn(work: () => Promise<void>): Promise<void> {
  const done = last.then(work);
  last = done.catch(() => undefined);
  return done;
}

export async function cutToSpike(view: WordRooms): Promise<void> {
  // Piece and preview are taken before the deletion, which removes what they are made from.
  const piece = copiedDocument(view.session.document, view.selection);
  const preview = previewOf(view);
  // The cut happens at once and only the storing waits its turn. If the edit isn't made, nothing
  // goes to the Spike.
  if (!view.editOnce(tr('Cut'), deleteSelection)) return;
  await inTurn(async () => {
    const before = await spike();
    // New pieces go behind the earlier ones, and the preview stays that of the first.
    const document = before ? joinPieces(fromBase64(before.document), piece) : piece;
    await keepAutoText({
      name,
      kind: 'text',
      document: toBase64(document),
      preview: before?.preview ?? preview,
    });
  });
}

export const emptySpike = (view: WordRooms): Promise<void> =>
  inTurn(async () => {
    const pieces = await spike();
    if (!pieces) throw new UserFacingError(tr('The Spike is empty. Cut text to it first.'));
    const isIn = view.editOnce(tr('Spike'), pasteDocument(new OfficePackage(fromBase64(pieces.document))));
    // Dropped only after the paste went in; otherwise the pieces stay for another try.
    if (isIn) await dropAutoText(pieces);
  });
