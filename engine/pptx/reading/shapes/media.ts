// Reads which film or sound a picture plays.
import { attr, attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { ClipCaptions, SlideMedia } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { nonVisual } from './identity.ts';

const kinds: Readonly<Record<string, SlideMedia['kind']>> = {
  videoFile: 'video',
  quickTimeFile: 'video',
  audioFile: 'audio',
  wavAudioFile: 'audio',
  audioCd: 'audio',
};

/** The media of a shape; nothing when it plays none. Newer files name the embedded part beside the old link. */
export function readMedia(shape: XmlNode, context: PartContext): SlideMedia | undefined {
  const properties = child(nonVisual(shape), 'nvPr');
  const element = properties?.children.find(each => Object.hasOwn(kinds, each.name));
  if (element === undefined) return undefined;
  const embedded = descendants(child(properties, 'extLst'), 'media')[0];
  const link =
    context.package.link(context.path, attrIfAny(embedded, 'embed')) ??
    context.package.link(context.path, attrIfAny(element, 'link') ?? attrIfAny(element, 'embed'));
  const captions = readCaptions(embedded, context);
  return {
    kind: kinds[element.name]!,
    ...(link && (link.external ? { url: link.target } : { partPath: link.target })),
    ...(captions.length > 0 && { captions }),
  };
}

/** Tracks whose file isn't there are left out. */
function readCaptions(media: XmlNode | undefined, context: PartContext): readonly ClipCaptions[] {
  return descendants(media, 'track').flatMap(track => {
    const link = context.package.link(context.path, attrIfAny(track, 'embed'));
    if (!link || link.external || !context.package.parts.has(link.target)) return [];
    const [id, lang, label] = [attr(track, 'id'), attr(track, 'lang'), attr(track, 'label')];
    return [{ id, lang, label, partPath: link.target }];
  });
}
