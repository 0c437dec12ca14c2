// Objects of other programs that a document holds, such as a worksheet: a picture stands for them in the line.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type DrawingPlace, olderPictures, placeInParagraph } from '#docx/edit/objects/find-drawing.ts';

export const worksheetProgram = 'Excel.Sheet.12';

export interface EmbeddedObject {
  /** The part with its text, and its id there: the object's name as long as it is in the document. */
  readonly part: string;
  readonly id: string;
  /** The program that made it, such as `Excel.Sheet.12` or `Package`. */
  readonly program: string;
  /** The part with its content; nothing where that lies outside the document. */
  readonly content?: string;
}

/** The object at a place; nothing where a drawing of another kind is. */
export function embeddedObjectAt(
  { paragraphs, story, package: source }: WordEditingDocument,
  { paragraph, id }: DrawingPlace,
): EmbeddedObject | undefined {
  const place = placeInParagraph(id);
  const node = paragraphs[paragraph]?.node;
  if (!node || place?.kind !== 'object') return undefined;
  const object = olderPictures(node, 'object')[place.at];
  return object && describe(source, story.part, object);
}

/** The same by its name, wherever in the part it stands now. */
export function embeddedObjectNamed(
  source: OfficePackage,
  part: string,
  id: string,
): EmbeddedObject | undefined {
  if (!source.has(part)) return undefined;
  const object = walkShared(storedTree(source, part), 'object').find(each => idOf(each) === id);
  return object && describe(source, part, object);
}

export const idOf = (object: LosslessNode): string | undefined =>
  attribute(first(object, 'OLEObject'), 'ObjectID');

function describe(source: OfficePackage, part: string, object: LosslessNode): EmbeddedObject | undefined {
  const stored = first(object, 'OLEObject');
  const id = idOf(object);
  if (!stored || id === undefined) return undefined;
  const link = source.relationships(part).find(each => each.id === attribute(stored, 'id'));
  const isHere = link && !link.external && attribute(stored, 'Type') !== 'Link' && source.has(link.target);
  return { part, id, program: attribute(stored, 'ProgID') ?? '', ...(isHere && { content: link.target }) };
}
