// What a drawing shows, in words, for those who can't see it.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type DrawingPlace, drawingCommand, findDrawing } from './find-drawing.ts';

/**
 * Reads and writes the description of one drawing, found by its place. Reading prefers `descr` of
 * `docPr`, falls back to `title` when that is missing or empty, and gives an empty text when the
 * drawing isn't there. Writing goes through `drawingCommand` and keeps the picture's own
 * properties in step with `docPr`.
 */
export function altTextOf(document: WordEditingDocument, { paragraph, id }: DrawingPlace): string {
  const stored = document.paragraphs[paragraph];
  const properties = first(stored && findDrawing(stored.node, id)?.position, 'docPr');
  return attribute(properties, 'descr') || attribute(properties, 'title') || '';
}

/** An empty text takes the description away. */
export const setAltText = (place: DrawingPlace, text: string): WordCommand =>
  drawingCommand(place, ({ position, content }) => {
    const properties = first(position, 'docPr');
    if (!properties) throw new UserFacingError(tr('This drawing has no editable picture'));
    // Only a picture has `nvPicPr`; for shapes and groups this is undefined and `docPr` alone is
    // written.
    const picture = first(first(content, 'nvPicPr'), 'cNvPr');
    for (const each of [properties, ...(picture ? [picture] : [])]) {
      if (text === '') removeAttribute(each, 'descr');
      else setAttribute(each, 'descr', text);
    }
    const name = attribute(properties, 'name');
    // The picture takes over the name in `docPr`; without one there it keeps its own.
    if (picture && name !== undefined) setAttribute(picture, 'name', name);
  });
