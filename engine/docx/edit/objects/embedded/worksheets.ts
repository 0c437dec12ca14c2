// Worksheets in the text of a document: each has a workbook of its own, and a picture of the cells that it shows.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { setVmlStyle, vmlPoints } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { type EmbeddedObject, idOf, worksheetProgram } from './embedded-objects.ts';
import { insertObject, type ObjectContent, type ObjectPicture, storeObject, twips } from './new-object.ts';

/** The picture shows the cells, as large as they are. */
export interface WorksheetContent extends ObjectPicture {
  readonly workbook: Uint8Array;
}

const contentOf = ({ workbook }: WorksheetContent): ObjectContent => ({
  bytes: workbook,
  program: worksheetProgram,
  name: 'Microsoft_Excel_Worksheet1.xlsx',
  contentType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  relationship: 'package',
});

/** Puts a worksheet in the line before what is selected, no wider than the text there. */
export const insertWorksheet = (content: WorksheetContent): WordCommand =>
  insertObject(contentOf(content), content, 'Content');

/** Gives the worksheet of that name what it holds now. Its picture keeps its scale, so more cells make it larger. */
export const replaceWorksheet =
  ({ part, id }: Pick<EmbeddedObject, 'part' | 'id'>, content: WorksheetContent): WordCommand =>
  edit => {
    const object = objectIn(edit, part, id);
    const stored = first(object, 'OLEObject');
    const shape = first(object, 'shape');
    const shown = first(shape, 'imagedata');
    if (!object || !stored || !shape || !shown)
      throw new Error('This worksheet object has no editable preview');
    const links = storeObject(edit, part, contentOf(content), content);
    setAttribute(stored, 'r:id', links.content);
    setAttribute(shown, 'r:id', links.picture);
    const [across, down] = [scaleOf(object, 'dxaOrig', 'width'), scaleOf(object, 'dyaOrig', 'height')];
    const { width, height } = content;
    setVmlStyle(shape, { width: vmlPoints(width * across), height: vmlPoints(height * down) });
    setAttribute(object, `${edit.prefix}:dxaOrig`, String(twips(width)));
    setAttribute(object, `${edit.prefix}:dyaOrig`, String(twips(height)));
    return undefined;
  };

/** How much larger the picture stands in the text than its cells are. */
function scaleOf(object: LosslessNode, own: string, side: 'width' | 'height'): number {
  const shown = new RegExp(`(?:^|;)\\s*${side}:([\\d.]+)pt`).exec(
    attribute(first(object, 'shape'), 'style') ?? '',
  );
  const scale = Number(shown?.[1]) / (Number(attribute(object, own)) / 20);
  return Number.isFinite(scale) && scale > 0 ? scale : 1;
}

/** The object, to be written, also where another story is open. */
function objectIn(edit: WordEdit, part: string, id: string): LosslessNode | undefined {
  const { document, parts } = edit;
  if (part !== document.story.part)
    return parts.has(part) ? pathTo(parts.write(part), id)?.at(-1) : undefined;
  const path = pathTo(document.tree, id);
  return path && edit.own(path);
}

function pathTo(node: LosslessNode, id: string, above: TreePath = []): TreePath | undefined {
  for (const each of elements(node)) {
    const path = [...above, each];
    if (each.name.endsWith('object') && idOf(each) === id) return path;
    const found = pathTo(each, id, path);
    if (found) return found;
  }
  return undefined;
}
