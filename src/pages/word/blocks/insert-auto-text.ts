// Puts a kept piece where it belongs, and keeps new ones.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { putCoverPage } from '#docx/edit/blocks/cover-page.ts';
import type { PieceKind } from '#docx/edit/blocks/template-pieces.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { documentBlocks, pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, isCaret, ordered } from '#docx/edit/document/positions.ts';
import { plainText } from '#docx/edit/document/selected-text.ts';
import { BODY } from '#docx/model/addresses.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { shownText } from '#pages/word/typing/resting-places.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import type { AutoTextEntry } from '#shared/channels/documents/word-stores.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { keepInTemplate, readAttachedPieces } from './attached-pieces.ts';
import { keepAutoText, readAutoTexts } from './auto-texts.ts';

/**
 * The order of the keys counts: it is that of the sections in the pane and of the choices in the
 * form.
 */
export const autoTextKinds: Readonly<Record<PieceKind, string>> = {
  text: tr('Text'),
  cover: tr('Cover pages'),
  header: tr('Headers'),
  footer: tr('Footers'),
};

/**
 * Own pieces are kept as base64 text, while `insertPiece` takes bytes, as template pieces have
 * them.
 */
export const insertAutoText = (view: WordRooms, { kind, document }: AutoTextEntry): void =>
  insertPiece(view, kind, fromBase64(document));

/** `document` is a small one that holds the piece. */
export function insertPiece(view: WordRooms, kind: PieceKind, document: Uint8Array): void {
  const source = new OfficePackage(document);
  // Text goes where the selection is and replaces it; `expandAutoText` relies on this to get rid
  // of the typed name.
  if (kind === 'text') {
    view.edit(tr('AutoText'), pasteDocument(source));
    return;
  }
  if (kind === 'cover') {
    view.stories.close();
    view.editOnce(tr('Cover Page'), putCoverPage(documentBlocks(source)));
    return;
  }
  // Opened before the paragraphs are read and selected, since it is the content of this header or
  // footer that gives way.
  view.stories.openHeader(kind);
  const { paragraphs } = view.session.document;
  const last = paragraphs.length - 1;
  // From the start of the first paragraph to the end of the last, so that the piece replaces the
  // old header instead of being added to it.
  view.select({ ...caretAt(0, 0), focus: { paragraph: last, offset: paragraphs[last]!.text.length } });
  view.editOnce(autoTextKinds[kind], pasteDocument(source));
}

/** How what is selected begins. */
export const previewOf = (view: WordRooms): string =>
  plainText(view.session.document, view.selection, part => shownText(view, part))
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, 120);

/** Asks for the name under which the selection is kept, and where; its first words are offered. */
export async function saveAutoText(view: WordRooms): Promise<void> {
  if (isCaret(view.selection)) throw new UserFacingError(tr('Select the text that you want to keep first.'));
  // Read without asking, so the form opens without a question about the template. Its name is
  // known even then; `keepInTemplate` asks once the person has chosen that place.
  const template = await readAttachedPieces(view);
  // Taken after the wait, so that the preview fits what is selected now.
  const { document } = view.session;
  const { address } = document.story;
  // Only the value offered at first; the person may choose another kind.
  const usual: PieceKind = address === 'hdr' ? 'header' : address === 'ftr' ? 'footer' : 'text';
  const preview = previewOf(view);
  // “Best regards from all of us” offers “Best regards from”. Long words are cut at 32 characters,
  // and a selection without text falls back to a fixed name.
  const offered = preview.split(' ').slice(0, 3).join(' ').slice(0, 32) || tr('Piece');
  const places = [
    { value: 'own', label: tr('All documents') },
    ...(template ? [{ value: 'template', label: template.name }] : []),
  ];
  const fields = [
    { id: 'name', label: tr('Name'), kind: 'text', value: offered },
    {
      id: 'kind',
      label: tr('Where it goes'),
      kind: 'choice',
      value: usual,
      choices: choicesOf(Object.entries(autoTextKinds)),
    },
    { id: 'place', label: tr('Save in'), kind: 'choice', value: 'own', choices: places },
  ] as const;
  openForm(
    view,
    tr('New AutoText'),
    [{ fields }],
    ({ name: typed = offered, kind: chosen = usual, place }) => {
      const [name, kind] = [String(typed), chosen as PieceKind];
      if (kind === 'cover' && address !== BODY)
        throw new UserFacingError(tr('A cover page is saved from the document’s body.'));
      // Copied as soon as the form is confirmed and before anything is awaited, so later changes
      // of the selection don't matter.
      const piece = copiedDocument(document, view.selection);
      const keep = async () => {
        // Keeping in the template answers nothing when the person refuses to have it read; then
        // nothing was kept and no notice follows.
        if (place !== 'template') await keepAutoText({ name, kind, document: toBase64(piece), preview });
        else if (!(await keepInTemplate(view, { name, kind, document: piece }))) return;
        view.host.notify(tr('“{name}” was kept.', { name }));
      };
      // The form doesn't wait for the saving, so a failure is shown by the host rather than by the
      // form.
      keep().catch(error => view.host.showError(error));
    },
  );
}

/** The words before the caret, if they name a piece, make room for it: the longest name counts. */
export async function expandAutoText(view: WordRooms): Promise<void> {
  // `document` becomes a function as in template pieces, so both kinds fit in one list and only
  // the chosen piece is decoded.
  const own = (await readAutoTexts()).map(entry => ({
    ...entry,
    document: () => fromBase64(entry.document),
  }));
  // Own pieces stand first. Sorting is stable, so between names of the same length an own piece
  // wins over one of the template.
  const entries = [...own, ...((await readAttachedPieces(view))?.pieces ?? [])];
  const { document } = view.session;
  const { paragraph, offset } = ordered(view.selection).end;
  const before = document.paragraph(paragraph)!.text.slice(0, offset).toLowerCase();
  // With pieces named “regards” and “best regards”, the text “Best regards” matches both, and the
  // longer one is taken so that no “Best” is left over. Case doesn't count, and only pieces of
  // kind `text` take part.
  const named = entries
    .filter(({ kind, name }) => kind === 'text' && endsWithWord(before, name.toLowerCase()))
    .sort((a, b) => b.name.length - a.name.length)[0];
  if (!named) throw new UserFacingError(tr('No AutoText has the name that stands before the caret.'));
  // Selects the typed name, so that the paste in `insertPiece` replaces it.
  view.select({
    anchor: { paragraph, offset: offset - named.name.length },
    focus: { paragraph, offset },
  });
  insertPiece(view, named.kind, named.document());
}

/**
 * The name has to begin at a word: “bye” is found in “good bye” and “(bye”, but not in “goodbye”.
 * Letters and digits of any script count, and a name at the very start of the paragraph fits too.
 */
const endsWithWord = (text: string, name: string) =>
  text.endsWith(name) && !/[\p{L}\p{N}]$/u.test(text.slice(0, text.length - name.length));
