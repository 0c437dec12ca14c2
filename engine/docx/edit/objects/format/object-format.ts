// How a drawing looks, as the window's tools for drawn objects ask.
import { first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  type Drawing,
  type DrawingPlace,
  findDrawing,
  findOlderShape,
} from '#docx/edit/objects/find-drawing.ts';
import { olderMember, olderMemberSize } from '#docx/edit/objects/older/older-members.ts';
import { olderName } from '#docx/edit/objects/older/older-names.ts';
import { sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import { keepsProportions } from '#shapes/format/object-parts.ts';
import { readFormat } from '#shapes/format/read-format.ts';
import { vmlShapeProperties } from '#shapes/older/shape-look.ts';
import { vmlLength, vmlStyleOf } from '#shapes/older/style.ts';
import { olderTextFrame } from '#shapes/older/text-frame.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';

/** The format of the drawing at a place; nothing when it isn't there any more. */
export function objectFormat(document: WordEditingDocument, place: DrawingPlace): ObjectFormat | undefined {
  // The paragraph may have gone since the place was taken, in which case there is no format to
  // tell.
  const paragraph = document.paragraph(place.paragraph)?.node;
  if (!paragraph) return undefined;
  // The older markup is tried first; a drawing in the newer one falls through to the lookup below.
  const older = findOlderShape(paragraph, place);
  if (older) {
    // Without a member the whole shape or group is described.
    const member = olderMember(older.shape, place.member);
    if (!member) return olderFormat(document, older.shape);
    const { width, height } = olderMemberSize(member);
    // The style of a member counts in its group's units, so the size read from it is replaced by
    // the one in points.
    return { ...olderFormat(document, member.shape), widthPt: width, heightPt: height };
  }
  const drawing = findDrawing(paragraph, place);
  return drawing && drawingFormat(document, drawing);
}

/**
 * Lets a drawing without content be read like the others, with its size and name still told.
 */
const nothing: XmlNode = { name: '', attributes: {}, children: [], text: '' };

/** What a drawing's content says of its look; its text and the members of a group aren't read. */
const told = (object: LosslessNode): XmlNode => {
  // Keeps children such as cNvSpPr, spPr and bodyPr, and drops txbx or grpSp before anything is
  // serialized, so a long text or a large group costs nothing here.
  const isLook = (each: LosslessNode | string) =>
    typeof each !== 'string' &&
    /^(?:nv\w+Pr|c?Nv\w*Pr|cNv\w+|spPr|grpSpPr|style|blipFill|bodyPr)$/.test(localName(each));
  return parseXmlText(serialize({ ...object, children: object.children.filter(isLook) }));
};

export function drawingFormat({ model }: Pick<WordEditingDocument, 'model'>, drawing: Drawing): ObjectFormat {
  const { position, content, member } = drawing;
  // The frame's docPr names the drawing as a whole; a member of a group has its name in its own
  // content.
  const named = member ? undefined : first(position, 'docPr');
  const { width, height } = sizeOf(drawing);
  const format = readFormat(content ? told(content) : nothing, {
    colors: usualColors,
    formats: pictureTheme(model.package).formats,
    size: { widthPt: width, heightPt: height },
    ...(named && { identity: parseXmlText(serialize(named)) }),
  });
  // Outside of groups the frame holds this lock, which says nothing of a single member.
  return !member && keepsProportions(position) ? { ...format, aspectRatioLocked: true } : format;
}

/** The same of a shape that is stored in the older markup alone. */
export function olderFormat({ model, tree }: WordEditingDocument, shape: LosslessNode): ObjectFormat {
  // The VML is translated into DrawingML properties, so that the same reader serves both kinds of
  // markup. What has no place in those properties, such as name, turn and text margins, is added
  // afterwards.
  const node = parseXmlText(serialize(shape));
  const style = vmlStyleOf(node);
  const [width, height] = ['width', 'height'].map(side => vmlLength(style.get(side)) ?? 0) as [
    number,
    number,
  ];
  // A shape names its type as a reference like "#id", while the type itself carries the bare id.
  const type = attr(node, 'type').replace(/^#/, '');
  // The definition may stand with another shape, so the whole document is searched, but only when
  // a type is named.
  const types = type ? walkShared(tree, 'shapetype').map(each => parseXmlText(serialize(each))) : [];
  const properties = vmlShapeProperties(
    node,
    types.find(each => attr(each, 'id') === type),
    width,
    height,
  );
  const object = { name: 'sp', attributes: {}, children: [properties], text: '' };
  // The made-up object has no identity of its own, so its name is dropped for that of the older
  // shape.
  const { name: _, ...look } = readFormat(object, {
    colors: usualColors,
    formats: pictureTheme(model.package).formats,
    size: { widthPt: width, heightPt: height },
  });
  // The stored number is not always the turn that is seen: a mirrored shape with 30 reads as 330.
  const { rotation } = turnOfOlder(style);
  const altText = attr(node, 'alt');
  const name = olderName(shape);
  return {
    ...look,
    ...textLook(node),
    name,
    ...(rotation !== 0 && { rotation }),
    ...(altText && { altText }),
  };
}

const placesOfText = { t: 'top', ctr: 'middle', b: 'bottom' } as const;

function textLook(shape: XmlNode): ObjectFormat {
  // A shape without a text box reports no margins at all, rather than the usual ones.
  if (!child(shape, 'textbox')) return {};
  const { left, top, right, bottom, anchor, vertical, fits } = olderTextFrame(shape);
  return {
    marginLeftPt: left,
    marginTopPt: top,
    marginRightPt: right,
    marginBottomPt: bottom,
    verticalAlign: placesOfText[anchor],
    ...(vertical && { textDirection: vertical }),
    ...(fits && { autoSize: 'SHAPE_TO_FIT_TEXT' }),
  };
}
