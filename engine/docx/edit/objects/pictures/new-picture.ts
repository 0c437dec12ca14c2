// Pictures come into the text, or take the place of another one.
import { setAttribute } from '#core/lossless/attributes.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { type Drawing, type DrawingPlace, drawingCommand } from '#docx/edit/objects/find-drawing.ts';
import { mediaFolder } from '#docx/edit/objects/media-folder.ts';
import { declared, emu, namespaces } from '#docx/edit/objects/namespaces.ts';
import { replaceOlder } from '#docx/edit/objects/older/older-looks.ts';
import { setSize, sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lineWidthAt, textHeightAt } from '#docx/edit/tables/grid/text-width.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { blipElement } from '#drawing/write/fill.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { fitBox } from '#shapes/pictures/fit-box.ts';
import { imageMimeToExtension } from '#shapes/pictures/picture-data.ts';
import { storePicture } from '#shapes/pictures/register-picture.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { readCrop } from './crop-picture.ts';

const vectorType = 'image/svg+xml';

/** Pictures that documents can hold as they are. */
const storedPictureTypes: readonly string[] = [
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/bmp',
  'image/x-emf',
  'image/x-wmf',
];

/**
 * Puts pictures in the place of what is selected, one behind the other, none wider than the text there or higher than its
 * page.
 */
export const insertPictures =
  (pictures: readonly NewPicture[]): WordCommand =>
  edit => {
    const { range, document } = edit;
    const { paragraph } = range.start;
    const [most, highest] = [lineWidthAt(document, paragraph), textHeightAt(document, paragraph)];
    const content = pictures.map((picture, at) => pictureRun(edit, picture, { most, highest, at }));
    return { anchor: replaceWith(edit, range, [{ content }]).caret };
  };

export const insertPicture = (picture: NewPicture): WordCommand => insertPictures([picture]);

/** A run that holds the picture, `most` points wide and `highest` points high at most; `at` counts those of one edit. */
export function pictureRun(
  edit: WordEdit,
  picture: NewPicture,
  { most, highest = Number.POSITIVE_INFINITY, at = 0, part }: PictureRoom,
): LosslessNode {
  const scale = Math.min(1, most / picture.width, highest / picture.height);
  const drawing = buildInlinePicture({
    rId: addPicture(edit, picture, part),
    widthEmu: emu(picture.width * scale),
    heightEmu: emu(picture.height * scale),
    id: newDrawingId(edit),
    name: tr('Picture {number}', { number: walk(edit.document.tree, 'docPr').length + 1 + at }),
    ...(picture.altText && { altText: picture.altText }),
    ...(picture.vector && { vectorId: addPicture(edit, { bytes: picture.vector, type: vectorType }, part) }),
  });
  return parseElement(withPrefix(`<w:r>${drawing}</w:r>`, edit.prefix));
}

interface PictureRoom {
  /** In points. */
  readonly most: number;
  readonly highest?: number;
  /** How many new ones stand before it. */
  readonly at?: number;
  /** In which it comes to stand, if that isn't the open story's. */
  readonly part?: string | undefined;
}

interface PictureMarkup {
  readonly rId: string;
  readonly widthEmu: number;
  readonly heightEmu: number;
  readonly id: string;
  readonly name: string;
  readonly altText?: string;
  readonly vectorId?: string;
}

/** The entry of a picture that names the drawing it was made from. */
function vectorEntry(id: string): LosslessNode {
  const entry = first(blipElement(undefined, id), 'extLst')!;
  declarePrefixes(entry, namespaces, {});
  return entry;
}

/** The markup of a new picture in the line. */
function buildInlinePicture(options: PictureMarkup): string {
  const { rId, widthEmu, heightEmu, id, name, altText, vectorId } = options;
  const inside = vectorId === undefined ? '/>' : `>${serialize(vectorEntry(vectorId))}</a:blip>`;
  const size = `cx="${widthEmu}" cy="${heightEmu}"`;
  const description = altText ? ` descr="${escapeXml(altText)}"` : '';
  const locks = `<wp:cNvGraphicFramePr><a:graphicFrameLocks${declared('a')} noChangeAspect="1"/></wp:cNvGraphicFramePr>`;
  const picture = `<pic:pic${declared('pic')}><pic:nvPicPr><pic:cNvPr id="${id}" name=""${description}/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip${declared('r')} r:embed="${rId}"${inside}<a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr></pic:pic>`;
  return `<w:drawing><wp:inline${declared('wp')} distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/><wp:docPr id="${id}" name="${escapeXml(name)}"${description}/>${locks}<a:graphic${declared('a')}><a:graphicData uri="${namespaces.pic}">${picture}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
}

/** Stores a picture with the document and answers its id in the part that shows it. */
function addPicture(
  edit: WordEdit,
  { bytes, type }: Pick<NewPicture, 'bytes' | 'type'>,
  part = edit.document.story.part,
): string {
  if (type !== vectorType && !storedPictureTypes.includes(type))
    throw new UserFacingError(tr('Documents can’t hold pictures of this kind. Save it as PNG first.'));
  const { parts, document } = edit;
  const picture = { bytes, contentType: type, extension: imageMimeToExtension(type) };
  return storePicture(parts, part, mediaFolder(document), picture);
}

/** Shows another picture in the same frame, or in that size; crop and effects stay. */
export const replacePicture = (place: DrawingPlace, picture: NewPicture, size?: PictureSize): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      const blip = pictureOf(drawing);
      if (!blip) throw new UserFacingError(tr('This drawing has no editable picture'));
      setAttribute(blip, embedName(blip), addPicture(edit, picture));
      // A drawn version of the old picture would show in its place.
      blip.children = blip.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'extLst'));
      if (picture.vector)
        opened(blip).children.push(
          vectorEntry(addPicture(edit, { bytes: picture.vector, type: vectorType })),
        );
      const crop = readCrop(drawing);
      const [across, down] = [1 - crop.left - crop.right, 1 - crop.top - crop.bottom];
      const aspect = (picture.width / picture.height) * (across > 0 && down > 0 ? across / down : 1);
      setSize(drawing, size ?? fitBox(sizeOf(drawing), aspect));
    },
    ({ shape }, edit) => replaceOlder(shape, addPicture(edit, picture), picture),
  );

/** The element that names a lone picture's file. */
function pictureOf({ content }: Drawing): LosslessNode | undefined {
  return content?.name.endsWith('pic') ? first(first(content, 'blipFill'), 'blip') : undefined;
}

const embedName = (blip: LosslessNode): string => /([\w.-]+:embed)\s*=/.exec(blip.open)?.[1] ?? 'r:embed';
