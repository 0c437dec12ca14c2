// Worksheets in the text of a document: each has a workbook of its own, and a picture of the cells that it shows.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { mediaFolder } from '#docx/edit/objects/media-folder.ts';
import { setVmlStyle, vmlPoints } from '#docx/edit/objects/vml-style.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { storePicture } from '#shapes/pictures/register-picture.ts';
import { type EmbeddedObject, idOf, worksheetProgram } from './embedded-objects.ts';

export interface WorksheetContent {
  readonly workbook: Uint8Array;
  /** A PNG of the cells that show. */
  readonly picture: Uint8Array;
  /** As large as these cells are, in points. */
  readonly width: number;
  readonly height: number;
}

const workbookType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

const pictureType =
  '<v:shapetype id="_x0000_t75" coordsize="21600,21600" o:spt="75" o:preferrelative="t" path="m@4@5l@4@11@9@11@9@5xe" filled="f" stroked="f"><v:stroke joinstyle="miter"/><v:path o:extrusionok="f" gradientshapeok="t" o:connecttype="rect"/><o:lock v:ext="edit" aspectratio="t"/></v:shapetype>';

/** Puts a worksheet in the line before what is selected, no wider than the text there. */
export const insertWorksheet =
  (content: WorksheetContent): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const { width, height } = content;
    const scale = Math.min(1, textWidthAt(document, range.start.paragraph) / width);
    const links = storeContent(edit, document.story.part, content);
    const id = freeId(document.tree);
    const style = `width:${vmlPoints(width * scale)};height:${vmlPoints(height * scale)}`;
    const names =
      'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
    const object = `<w:object ${names} w:dxaOrig="${twips(width)}" w:dyaOrig="${twips(height)}">${pictureType}<v:shape id="_x0000_i${id}" type="#_x0000_t75" style="${style}" o:ole=""><v:imagedata r:id="${links.picture}" o:title=""/></v:shape><o:OLEObject Type="Embed" ProgID="${worksheetProgram}" ShapeID="_x0000_i${id}" DrawAspect="Content" ObjectID="_${id}" r:id="${links.workbook}"/></w:object>`;
    const run = first(parseLossless(withPrefix(`<w:r>${object}</w:r>`, prefix)))!;
    const at = { start: range.start, end: range.start };
    return { anchor: replaceWith(edit, at, [{ content: [run] }]).caret };
  };

const twips = (points: number) => Math.round(points * 20);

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
    const links = storeContent(edit, part, content);
    setAttribute(stored, 'r:id', links.workbook);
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

/** The ids by which the part `owner` names its new workbook and its picture. */
function storeContent({ document, parts }: WordEdit, owner: string, { workbook, picture }: WorksheetContent) {
  const folder = mediaFolder(document).replace(/media\/$/, 'embeddings/');
  const data = parts.add(`${folder}Microsoft_Excel_Worksheet1.xlsx`, workbook, workbookType);
  const shown = { bytes: picture, contentType: 'image/png', extension: 'png' } as const;
  return {
    workbook: parts.relate(owner, 'package', data),
    picture: storePicture(parts, owner, mediaFolder(document), shown),
  };
}

/** Shapes of objects count from 1025. */
function freeId(tree: LosslessNode): number {
  const numbers = walkShared(tree, 'object').flatMap(object => [
    idOf(object),
    ...walk(object, 'shape').map(shape => attribute(shape, 'id')),
  ]);
  return Math.max(1024, ...numbers.map(each => Number(/\d+$/.exec(each ?? '')?.[0] ?? 0))) + 1;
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
