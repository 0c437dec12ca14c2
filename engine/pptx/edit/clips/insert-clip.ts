// Puts films and sounds on slides: each is a picture, its poster, that names the clip's file twice, once for older programs.
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { newPicture } from '#pptx/edit/shapes/insert/new-shape.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import { clipBytes } from '#pptx/stored/media/clip-bytes.ts';
import { type Picture, pictureFillImage } from '#shapes/pictures/picture-data.ts';
import { writeBox } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPixel } from '#types/units.ts';
import { type ClipKind, clipExtension, storeClip } from './clip-file.ts';

/**
 * The kind decides the relationship's type, the file element and the usual name and size. It isn't
 * derived from the bytes or compared with the content type.
 */
export interface NewClip {
  readonly kind: ClipKind;
  /** Base64, or the name of a kept one (`keptClip`). */
  readonly clip: string;
  /**
   * Its extension, if it has one, names the stored part; the content type is asked only when it
   * has none.
   */
  readonly fileName: string;
  readonly contentType: string;
  /** What is seen while it doesn't play; base64. */
  readonly posterImageData?: string | null;
  /** Without it the clip stands in the middle, no larger than the slide. */
  readonly box?: {
    readonly left: number;
    readonly top: number;
    readonly width: number;
    readonly height: number;
  };
  readonly name?: string | null;
  readonly placeholderShapeId?: string | null;
}

/** A single dark point, for whoever has no poster. */
const darkPoint =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYGD4DwABCQEBtxmN7wAAAABJRU5ErkJggg==';

/**
 * For a presentation that doesn't tell its size: 13.33 by 7.5 inches at 914,400 EMU to the inch.
 */
const usualSlide = { widthEmu: 12192000, heightEmu: 6858000 };
/**
 * In pixels, for a clip without a poster or with one whose size can't be read.
 */
const usualSizes = { video: { width: 640, height: 360 }, audio: { width: 64, height: 64 } };

/** In the middle of a slide; large ones shrink until they fit. */
export function clipBox(
  natural: { readonly width: number; readonly height: number },
  slide: { readonly width: number; readonly height: number },
): Box {
  // The smaller ratio makes both sides fit and keeps the proportions, and the 1 keeps small clips
  // from growing. A square of 1000 on a slide of 1280 by 720 gets 0.72: it becomes 720 by 720 and
  // stands at x = 280, y = 0.
  const scale = Math.min(1, slide.width / natural.width, slide.height / natural.height);
  const [width, height] = [natural.width * scale, natural.height * scale];
  return { x: (slide.width - width) / 2, y: (slide.height - height) / 2, width, height };
}

/** Gives the id of the clip's shape. */
export function insertClip(
  scope: EditScope,
  part: string,
  asked: string | null | undefined,
  clip: NewClip,
  unit?: LengthUnit,
): string {
  const { parts } = scope;
  const extension = clipExtension(clip.fileName, clip.contentType);
  // The file has to be stored first, as both relationships need its path. A clip that the
  // presentation holds already under the same extension is used again, and then just the
  // relationships are new.
  const file = storeClip(parts, clipBytes(clip.clip), extension, clip.contentType);
  // Two relationships lead to the same part: this one, of the clip's own kind, is for the
  // `a:videoFile` or `a:audioFile` element, the next for the `p14:media` extension. `playedClip`
  // follows the second and falls back to the first.
  const link = addRelationship(parts, part, RELATIONSHIP_TYPE[clip.kind], file);
  const embedded = addRelationship(parts, part, RELATIONSHIP_TYPE.media, file);
  const poster = pictureFillImage(clip.posterImageData ?? darkPoint);
  // Asks for identical pictures to be shared, so that clips without a poster needn't each bring
  // their own dark point.
  const picture = addMediaPart(parts, part, poster, { shareIdentical: true });
  const box = emuBox(scope, clip, poster, unit);
  const { name, placeholderShapeId } = clip;
  const place = { asked, name, usualName: clip.kind === 'video' ? 'Video' : 'Audio', placeholderShapeId };
  // The shape is built in a callback because its id, its name and its placeholder are settled by
  // `insertFrame`.
  return insertFrame(scope, part, place, (id, shownName, placeholder) => {
    const shape = newPicture(id, shownName, { relationshipId: picture });
    const properties = first(shape, 'nvPicPr')!;
    // Makes a click on the picture a media action instead of a link to some place.
    const onClick = create('a:hlinkClick', { 'r:id': '', action: 'ppaction://media' });
    opened(first(properties, 'cNvPr')!).children.push(onClick);
    const media = opened(first(properties, 'nvPr')!);
    // The order in `nvPr` is fixed by the schema: the placeholder, then the media file, then the
    // extension list. Pushing them in another order would give an invalid slide.
    if (placeholder) media.children.push(placeholder);
    media.children.push(create(`a:${clip.kind}File`, { 'r:link': link }), embeddedClip(embedded));
    writeBox(shape, { ...box, rotation: 0, flipH: false, flipV: false });
    return shape;
  });
}

/**
 * The `p14` namespace is declared on the element itself, so the slide's root needn't know it. The
 * prefixes `p` and `r` are those of the slide that it is put into.
 */
const embeddedClip = (id: string) =>
  parseElement(
    `<p:extLst><p:ext uri="{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}"><p14:media xmlns:p14="http://schemas.microsoft.com/office/powerpoint/2010/main" r:embed="${id}"/></p:ext></p:extLst>`,
  );

/**
 * Gives the place in EMU, either from the asked box or worked out from the clip's natural size.
 */
function emuBox(
  scope: EditScope,
  { kind, box, posterImageData }: NewClip,
  poster: Picture,
  unit?: LengthUnit,
) {
  if (box) {
    const [x, y] = [toEmu(box.left, unit), toEmu(box.top, unit)];
    // The box is in the operation's unit. A width or height that comes to zero or less is raised
    // to 1 EMU, while the position may be negative.
    return { x, y, cx: Math.max(1, toEmu(box.width, unit)), cy: Math.max(1, toEmu(box.height, unit)) };
  }
  // A film takes its size from its poster, not from its own file. The check of `posterImageData`
  // matters: without it the substitute dark point would be measured and the clip would stand there
  // as a single pixel.
  const natural = (posterImageData && readImageHeaderFields(poster.bytes).imagePixelSize) || usualSizes[kind];
  const { widthEmu, heightEmu } = getSlideSize(scope.builder) ?? usualSlide;
  // `clipBox` works in pixels, like the natural size, so the slide's size is divided first; the
  // result is turned back and rounded to whole EMU.
  const placed = clipBox(natural, { width: widthEmu / emuPerPixel, height: heightEmu / emuPerPixel });
  const emu = (pixels: number) => Math.round(pixels * emuPerPixel);
  return { x: emu(placed.x), y: emu(placed.y), cx: emu(placed.width), cy: emu(placed.height) };
}
