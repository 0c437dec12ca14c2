// New objects of other programs in the text: a picture stands in the line for what the document keeps beside it.
import { attribute } from '#core/lossless/attributes.ts';
import { walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { mediaFolder } from '#docx/edit/objects/media-folder.ts';
import { vmlPoints } from '#docx/edit/objects/vml-style.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lineWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { storePicture } from '#shapes/pictures/register-picture.ts';
import { idOf } from './embedded-objects.ts';

/** What the document keeps of an object, and how. */
export interface ObjectContent {
  readonly bytes: Uint8Array;
  /** The program that opens it, such as `Excel.Sheet.12`. */
  readonly program: string;
  /** What its part is called, such as `oleObject1.bin`. */
  readonly name: string;
  readonly contentType: string;
  readonly relationship: 'package' | 'oleObject';
}

export interface ObjectPicture {
  /** A PNG. */
  readonly picture: Uint8Array;
  /** In points. */
  readonly width: number;
  readonly height: number;
}

const pictureType =
  '<v:shapetype id="_x0000_t75" coordsize="21600,21600" o:spt="75" o:preferrelative="t" path="m@4@5l@4@11@9@11@9@5xe" filled="f" stroked="f"><v:stroke joinstyle="miter"/><v:path o:extrusionok="f" gradientshapeok="t" o:connecttype="rect"/><o:lock v:ext="edit" aspectratio="t"/></v:shapetype>';
const names =
  'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

/** Puts an object in the line before what is selected, no wider than the text there. */
export const insertObject =
  (content: ObjectContent, shown: ObjectPicture, aspect: 'Content' | 'Icon'): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const { width, height } = shown;
    const scale = Math.min(1, lineWidthAt(document, range.start.paragraph) / width);
    const links = storeObject(edit, document.story.part, content, shown);
    const id = freeId(document.tree);
    const style = `width:${vmlPoints(width * scale)};height:${vmlPoints(height * scale)}`;
    const object = `<w:object ${names} w:dxaOrig="${twips(width)}" w:dyaOrig="${twips(height)}">${pictureType}<v:shape id="_x0000_i${id}" type="#_x0000_t75" style="${style}" o:ole=""><v:imagedata r:id="${links.picture}" o:title=""/></v:shape><o:OLEObject Type="Embed" ProgID="${content.program}" ShapeID="_x0000_i${id}" DrawAspect="${aspect}" ObjectID="_${id}" r:id="${links.content}"/></w:object>`;
    const run = parseElement(withPrefix(`<w:r>${object}</w:r>`, prefix));
    const at = { start: range.start, end: range.start };
    return { anchor: replaceWith(edit, at, [{ content: [run] }]).caret };
  };

export const twips = (points: number): number => Math.round(points * 20);

/** The ids by which the part `owner` names the new content and its picture. */
export function storeObject(
  { document, parts }: WordEdit,
  owner: string,
  { bytes, name, contentType, relationship }: ObjectContent,
  { picture }: ObjectPicture,
) {
  const folder = mediaFolder(document).replace(/media\/$/, 'embeddings/');
  const image = { bytes: picture, contentType: 'image/png', extension: 'png' } as const;
  return {
    content: parts.relate(owner, relationship, parts.add(folder + name, bytes, contentType)),
    picture: storePicture(parts, owner, mediaFolder(document), image),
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
