// The pieces in the template that a document was made from.
import { kestro } from '#bridge/kestro.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import {
  attachedTemplate,
  type PieceKind,
  type TemplatePiece,
  templatePieces,
  withTemplatePiece,
} from '#docx/edit/blocks/template-pieces.ts';
import { Store } from '#pages/shared/store.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface AttachedPieces {
  /** The template's file. */
  readonly name: string;
  /** Nothing as long as the person didn't agree that the template is read. */
  readonly pieces?: readonly TemplatePiece[];
}

/** What was read last, by the template's address in the documents. */
export const attachedPieces = new Store<ReadonlyMap<string, AttachedPieces>>(new Map());

export const templateOfView = (view: WordEditor): string => attachedTemplate(view.session.document) ?? '';

/** Nothing for a document without a template on this machine. `ask` asks whether the template may be read. */
export async function readAttachedPieces(view: WordEditor, ask = false): Promise<AttachedPieces | undefined> {
  return (await readTemplate(templateOfView(view), ask))?.read;
}

/** The template itself is there only where the person agreed that it is read. */
export async function readTemplate(target: string, ask: boolean) {
  const found = target ? await kestro().request(IPC.attachedTemplate, { target, ask }) : null;
  if (!found) return undefined;
  const template = found.bytes && new OfficePackage(found.bytes);
  const read = { name: found.name, ...(template && { pieces: templatePieces(template) }) };
  attachedPieces.set(new Map([...attachedPieces.state(), [target, read]]));
  return { read, template };
}

/** Keeps a piece for all documents of the template. Answers the template's name; nothing when the person said no. */
export async function keepInTemplate(
  view: WordEditor,
  piece: { readonly name: string; readonly kind: PieceKind; readonly document: Uint8Array },
): Promise<string | undefined> {
  const target = templateOfView(view);
  const found = await readTemplate(target, true);
  if (!found?.template) return undefined;
  const { name } = found.read;
  const document = new OfficePackage(piece.document);
  const bytes = withTemplatePiece(found.template, { ...piece, document }).toBytesView();
  if (!(await kestro().request(IPC.writeAttachedTemplate, { target, bytes })))
    throw new UserFacingError(
      tr('“{name}” couldn’t be changed. If it is open here, save or close it first.', { name }),
    );
  await readTemplate(target, false);
  return name;
}
