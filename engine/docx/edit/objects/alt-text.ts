// What a drawing shows, in words, for those who can't see it.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { DrawingPlace } from './find-drawing.ts';
import { formatObjects } from './format/format-objects.ts';
import { objectFormat } from './format/object-format.ts';

export function altTextOf(document: WordEditingDocument, place: DrawingPlace): string {
  const { altText, altTextTitle } = objectFormat(document, place) ?? {};
  return altText || altTextTitle || '';
}

/** An empty text takes the description away. */
export const setAltText = (place: DrawingPlace, text: string): WordCommand =>
  formatObjects([place], { altText: text || null });

/** Whether a drawing is mere ornament, which nobody needs to have described. */
export const isDecorative = (document: WordEditingDocument, place: DrawingPlace): boolean =>
  objectFormat(document, place)?.decorative === true;

export const setDecorative = (place: DrawingPlace, on: boolean): WordCommand =>
  formatObjects([place], { decorative: on });
