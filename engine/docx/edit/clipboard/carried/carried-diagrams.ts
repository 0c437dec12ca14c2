// A diagram's data name its saved drawing by a relationship of the document, which no markup of the text mentions.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** The id of the saved drawing, for the relationship that leads to a diagram's data. */
export function savedDrawingId(
  source: OfficePackage,
  { type, target, external }: ResolvedRelationship,
): string | undefined {
  if (external || !type.endsWith('/diagramData') || !source.has(target)) return undefined;
  return attribute(walk(storedTree(source, target), 'dataModelExt')[0], 'relId');
}

/** Has the copy of a diagram's data name the drawing by the id that it has here. */
export function nameSavedDrawing(edit: WordEdit, copy: string, original: LosslessNode, id: string): void {
  const data = cloneTree(original);
  const extension = walk(data, 'dataModelExt')[0];
  if (extension) setAttribute(extension, 'relId', id);
  edit.parts.take(copy, data);
}
