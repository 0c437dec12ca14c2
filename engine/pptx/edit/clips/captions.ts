// The texts that are shown as a film plays: WebVTT files that the clip leads to, one for each language.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, parentOf, walk } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { ensureContentTypeDefault } from '#pptx/stored/links/edit-content-types.ts';
import { addRelationship, nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';

export interface NewCaptions {
  /** The text of a WebVTT file. */
  readonly vtt: string;
  readonly label?: string | null;
  /** Such as `en`. */
  readonly lang?: string | null;
}

/**
 * These three are fixed identifiers that go into the file as they are; a changed character would
 * make the tracks something other than what PowerPoint looks for.
 */
const tracksNamespace = 'http://schemas.microsoft.com/office/powerpoint/2017/3/main';
const tracksExtension = '{E3ECB2E4-3D4A-4E19-8B26-4C4A0E6E2F5B}';
const trackType = 'http://schemas.microsoft.com/office/2017/03/relationships/track';

export function addCaptions(scope: EditScope, slide: string, shapeId: string, captions: NewCaptions): void {
  const { parts } = scope;
  const part = nextRelatedPartPath(parts, '/ppt/media/track.vtt');
  parts.set(part, new TextEncoder().encode(captions.vtt));
  ensureContentTypeDefault(parts, 'vtt', 'text/vtt');
  // Comes before the shape is edited, because the track element refers to the file by this
  // relationship id.
  const link = addRelationship(parts, slide, trackType, part);
  editShape(scope, slide, shapeId, shape => {
    const track = create('p173:track', {
      id: newGuid(),
      label: captions.label ?? '',
      lang: captions.lang ?? 'en',
      'r:embed': link,
    });
    const media = mediaOf(shape);
    // A list the clip already has gets one more track; only without one is the extension around it
    // built.
    opened(first(walk(media, 'tracksInfo')[0], 'trackLst') ?? addedList(media)).children.push(track);
  });
}

/** Removes tracks by their ids, or all of them. */
export function removeCaptions(
  scope: EditScope,
  slide: string,
  shapeId: string,
  ids?: readonly string[],
): void {
  // Has to be read before the edit: the release at the end is given the slide's text from before
  // and after it.
  const before = scope.text(slide);
  editShape(scope, slide, shapeId, shape => {
    const media = mediaOf(shape);
    // Without `ids` every track goes, but an empty array removes none. The tracks are gathered
    // before the first is taken out, so the removal doesn't disturb the search.
    const gone = walk(media, 'track').filter(track => !ids || ids.includes(attribute(track, 'id') ?? ''));
    for (const track of gone) removeWithEmptied(media, track);
  });
  releaseDeletedShapeRelationships(scope.parts, slide, before, scope.text(slide));
}

function mediaOf(shape: LosslessNode): LosslessNode {
  const media = walk(shape, 'media')[0];
  if (!media) throw new Error('Only clips that lie in the presentation can have captions');
  return media;
}

/**
 * Builds the extension from the inside out, list, info and then `p:ext`, and gives back the
 * innermost list for the caller to push into. A new `extLst` takes the clip's own prefix, so a
 * `p14:media` gets a `p14:extLst`.
 */
function addedList(media: LosslessNode): LosslessNode {
  const list = opened(create('p173:trackLst'));
  const info = create('p173:tracksInfo', { 'xmlns:p173': tracksNamespace, displayLoc: 'media' }, [list]);
  const prefix = tagPrefix(media);
  let extensions = first(media, 'extLst');
  if (!extensions) opened(media).children.push((extensions = create(`${prefix}extLst`)));
  opened(extensions).children.push(create('p:ext', { uri: tracksExtension }, [info]));
  return list;
}

/** Takes an element out, and what holds nothing without it, up to the clip itself. */
function removeWithEmptied(media: LosslessNode, node: LosslessNode): void {
  const holder = parentOf(media, node);
  if (!holder) return;
  remove(holder, node);
  // Only elements count, so leftover white space doesn't keep a holder. After the last track, the
  // list, its info, the extension and the `extLst` go in turn, unless one of them still holds
  // something else.
  if (elements(holder).length > 0) return;
  if (holder !== media) removeWithEmptied(media, holder);
  else setClosed(media);
}

/**
 * Turns `<p14:media r:embed="rId2">` into `<p14:media r:embed="rId2"/>`. The end tag and the
 * children must be cleared along with it, or they would be written after an element that is
 * already closed.
 */
function setClosed(media: LosslessNode): void {
  media.open = media.open.replace(/\s*>$/, '/>');
  media.close = '';
  media.children = [];
}
