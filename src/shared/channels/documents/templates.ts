// Templates of the person's own: shown on the Start screen, made into documents, and kept from documents.

import { event, request } from '#shared/channels/channel.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { OfficeKind } from '#types/office-kind.ts';

export interface TemplateEntry {
  readonly path: string;
  /** The file's name without its extension. */
  readonly name: string;
  /** The kind of document that it makes. */
  readonly kind: OfficeKind;
  /** Another text for each version of the file. */
  readonly version: string;
}

export const templateChannels = {
  /** The personal templates by name. */
  templates: request<void, readonly TemplateEntry[]>('templates:list'),
  /** Came, went or changed: ask for the list again. */
  templatesChanged: event<void>('templates:changed'),
  /** What a personal template looks like, as an address for an image; nothing where that can't be told. */
  templatePicture: request<{ readonly path: string }, string | null>('templates:picture'),
  /** Opens a new document made from this personal template. */
  useTemplate: request<{ readonly path: string }, void>('templates:use'),
  /** Lets the person choose a template anywhere, and opens a new document made from it. */
  browseTemplates: request<void, void>('templates:browse'),
  openTemplatesFolder: request<void, void>('templates:folder'),
  /**
   * The template that a Word document names by `target`, without its bytes as long as the person didn't agree to that;
   * `ask` asks. Null when there is none on this machine.
   */
  attachedTemplate: request<
    { readonly target: string; readonly ask: boolean },
    { readonly name: string; readonly bytes?: Uint8Array } | null
  >('templates:attached'),
  /** Puts its next version in its place; false when it stayed as it is. */
  writeAttachedTemplate: request<{ readonly target: string; readonly bytes: Uint8Array }, boolean>(
    'templates:write-attached',
  ),
  /**
   * Keeps the document with these unsaved edits as a template that the person names; the document stays as it is. False
   * when no name was given.
   */
  saveTemplate: request<DocumentCopy, boolean>('templates:save'),
};
