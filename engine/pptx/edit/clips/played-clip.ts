// What the timing of a slide has to know of a clip on it.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { clipLengthMs } from '#pptx/stored/media/clip-length.ts';
import type { ClipKind } from './clip-file.ts';

/**
 * The id is the one in the slide's XML, which `spid` values are compared with, and may differ from
 * the id that an operation used.
 */
export interface PlayedClip {
  readonly shapeId: string;
  readonly kind: ClipKind;
  /** Nothing when its file lies elsewhere or doesn't tell. */
  readonly lengthMs?: number | undefined;
}

/**
 * The keys are names without their prefix. Both film elements and all three sound elements of
 * `nvPr` are covered, so clips that `insertClip` didn't write are recognised too.
 */
const kinds: Readonly<Record<string, ClipKind>> = {
  videoFile: 'video',
  quickTimeFile: 'video',
  audioFile: 'audio',
  wavAudioFile: 'audio',
  audioCd: 'audio',
};

/** Fails for a shape that plays nothing. */
export function playedClip(scope: EditScope, slide: string, id: string): PlayedClip {
  const owner = shapeWithId(scope.text(slide), scope.shapeId(slide, id));
  const properties = first(first(parseElement(owner.frame.xml), 'nvPicPr'), 'nvPr');
  // `Object.hasOwn` keeps names that each object inherits, such as 'constructor', from passing as
  // a kind.
  const file = properties && elements(properties).find(each => Object.hasOwn(kinds, localName(each)));
  if (!properties || !file) throw new Error(`Shape ${id} plays no film or sound`);
  // The embedded file goes first; a clip without the `p14:media` extension is found through the
  // link of its file element.
  const link = attribute(walk(properties, 'media')[0], 'embed') ?? attribute(file, 'link');
  // An external target isn't a part of the presentation, so it is left out and the clip has no
  // known length, which isn't an error.
  const target = partRelationships(scope.parts, slide).find(
    each => each.id === link && !each.external,
  )?.target;
  // Targets are written relative to the slide, so they have to be resolved against its path before
  // the part can be looked up.
  const bytes = target && scope.parts.get(resolveRelationshipTarget(slide, target));
  return {
    shapeId: owner.id,
    kind: kinds[localName(file)]!,
    lengthMs: bytes ? clipLengthMs(bytes) : undefined,
  };
}
