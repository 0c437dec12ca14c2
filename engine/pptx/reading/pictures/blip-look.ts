// Reads what a file does to a picture: cropping, transparency and recoloring.
import {
  attr,
  attrIfAny,
  child,
  childElements,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { readCrop } from '#drawing/fills/read-crop.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import { percentAttr } from '#drawing/model/attribute-values.ts';
import type { ArtisticEffect, SlideShape } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { originalPictureId } from '#shapes/format/image-layer.ts';

export type PictureLook = Pick<
  SlideShape,
  | 'imageData'
  | 'imageContentType'
  | 'imagePartPath'
  | 'imageLink'
  | 'svgImageData'
  | 'originalImageData'
  | 'imageCrop'
  | 'imageOpacity'
  | 'imageTransparentColor'
  | 'imageDuotone'
  | 'imageGrayscale'
  | 'imageBiLevelThreshold'
  | 'imageLuminance'
  | 'imageRecolor'
  | 'artisticEffect'
>;

/** The picture of a `blipFill`, with all that changes how it looks. */
export function readPicture(blipFill: XmlNode | undefined, context: PartContext): PictureLook {
  const blip = child(blipFill, 'blip');
  const look: Record<string, unknown> = {
    ...readSource(blip, context),
    imageCrop: readCrop(blipFill),
    ...readRecolor(blip, context.colors),
    artisticEffect: readArtistic(blip),
  };
  for (const key of Object.keys(look)) if (look[key] === undefined) delete look[key];
  return look;
}

function readSource(blip: XmlNode | undefined, context: PartContext): PictureLook {
  const embed = context.package.link(context.path, attrIfAny(blip, 'embed'));
  const linked = context.package.link(context.path, attrIfAny(blip, 'link'));
  const drawing = context.pictures.embedded(
    context.path,
    attrIfAny(descendants(blip, 'svgBlip')[0], 'embed'),
  );
  const original = context.pictures.embedded(context.path, originalPictureId(blip));
  const picture = embed && !embed.external ? context.pictures.at(embed.target) : undefined;
  return {
    ...(picture ?? drawing),
    ...(picture && embed && { imagePartPath: embed.target }),
    ...(drawing && { svgImageData: drawing.imageData }),
    ...(original && { originalImageData: original.imageData }),
    ...(linked?.external && { imageLink: linked.target }),
  };
}

function readArtistic(blip: XmlNode | undefined): ArtisticEffect | undefined {
  const layer = descendants(child(blip, 'extLst'), 'imgLayer')[0];
  const effects = descendants(layer, 'imgEffect').flatMap(childElements);
  const artistic = effects.find(each => each.name.startsWith('artistic'));
  if (artistic === undefined) return undefined;
  const names = Object.keys(artistic.attributes).filter(name => name !== 'trans');
  const value = names.map(name => numberAttr(artistic, name)).findLast(each => each !== undefined);
  const originalRId = attr(layer, 'embed');
  return {
    effect: artistic.name,
    ...(value !== undefined && { value }),
    transparency: Math.min(1, Math.max(0, percentAttr(artistic, 'trans') ?? 0)),
    otherEffects: effects.some(each => !each.name.startsWith('artistic')),
    ...(originalRId && { originalRId }),
  };
}
