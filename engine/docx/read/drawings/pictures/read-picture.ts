// A picture of a drawing, with its pixels, look and turn.
import { attrIfAny, child, children, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { DrawingFrame } from '#docx/read/drawings/drawing-frame.ts';
import { transformTurn } from '#docx/read/drawings/placement/group-members.ts';
import { drawnShape } from '#docx/read/drawings/shape-look.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import { originalPictureId } from '#shapes/format/image-layer.ts';
import { relatedRaster } from './picture-data.ts';
import { isPlainRectangle, pictureLook } from './picture-look.ts';

/** The picture, or the message that tells why it isn't drawn. */
export function readPicture(state: ReaderState, pic: XmlNode, frame: DrawingFrame): DrawingImage | string {
  const { pkg, storyPart } = state.story;
  const blip = child(child(pic, 'blipFill'), 'blip');
  // A drawing that was saved as SVG too is sharper that way.
  const svg = children(child(blip, 'extLst'), 'ext')
    .map(ext => child(ext, 'svgBlip'))
    .find(each => each !== undefined);
  // The order is the preference: the SVG first, then the usual picture, for which an embedded part
  // goes before a linked one.
  const ids = [attrIfAny(svg, 'embed'), attrIfAny(blip, 'embed') ?? attrIfAny(blip, 'link')];
  // Every id is followed, even if the first gives a picture. The state is told of each target
  // inside the package, whether or not its picture can be shown.
  const pictures = ids.filter(Boolean).map(id => {
    const relationship = relationshipOf(pkg, storyPart, id);
    if (relationship && !relationship.external) state.lookUp('part', relationship.target);
    return relatedRaster(pkg, relationship);
  });
  // The first that can be drawn wins, so a PNG stands in for an SVG that fails. If none can, the
  // last message is used, which is that of the usual picture when both are given.
  const picture = pictures.find(each => each.dataUri !== undefined) ?? pictures.at(-1);
  if (picture?.dataUri === undefined) return picture?.message ?? 'Picture has no image';
  // Some pictures also name an original. If that can't be read, the field is left out and the
  // picture is still shown.
  const original = originalPictureId(blip);
  const { dataUri: originalUri } = original
    ? relatedRaster(pkg, relationshipOf(pkg, storyPart, original))
    : {};
  // The turn is the picture's own, from its shape properties; its size comes from the frame.
  const { rotation, flipH, flipV } = transformTurn(child(child(pic, 'spPr'), 'xfrm'));
  const shape = isPlainRectangle(pic) ? undefined : drawnShape(child(pic, 'spPr'), frame.width, frame.height);
  // The frame is spread first, so that fields read from the picture replace those of the same
  // name.
  return {
    ...frame,
    dataUri: picture.dataUri,
    ...(originalUri && { originalUri }),
    ...(rotation !== 0 && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
    ...(shape && { shape }),
    ...pictureLook(pkg, pic),
  };
}
