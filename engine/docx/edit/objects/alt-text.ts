// What a drawing shows, in words, for those who can't see it.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  findDrawing,
  findOlderShape,
} from './find-drawing.ts';

export function altTextOf(document: WordEditingDocument, place: DrawingPlace): string {
  const paragraph = document.paragraphs[place.paragraph]?.node;
  if (!paragraph) return '';
  const older = findOlderShape(paragraph, place);
  if (older) return attribute(older.shape, 'alt') ?? '';
  const drawing = findDrawing(paragraph, place);
  const properties = drawing?.member ? ownName(drawing) : first(drawing?.position, 'docPr');
  return attribute(properties, 'descr') || attribute(properties, 'title') || '';
}

/** An empty text takes the description away. */
export const setAltText = (place: DrawingPlace, text: string): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      const properties = first(drawing.position, 'docPr');
      if (!properties) throw new UserFacingError(tr('This drawing has no editable picture'));
      const own = ownName(drawing);
      if (drawing.member) {
        if (own) describe(own, 'descr', text);
        return;
      }
      const picture = first(drawing.content, 'nvPicPr') && own;
      for (const each of [properties, ...(picture ? [picture] : [])]) describe(each, 'descr', text);
      const name = attribute(properties, 'name');
      if (picture && name !== undefined) setAttribute(picture, 'name', name);
    },
    ({ shape }) => describe(shape, 'alt', text),
  );

function describe(node: LosslessNode, name: string, text: string): void {
  if (text === '') removeAttribute(node, name);
  else setAttribute(node, name, text);
}

/** What a picture or a shape says of itself, besides the drawing that holds it. */
const ownName = ({ content }: Drawing): LosslessNode | undefined =>
  first(first(content, 'nvPicPr') ?? content, 'cNvPr');
