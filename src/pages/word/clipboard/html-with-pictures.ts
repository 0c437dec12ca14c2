// A copied text as HTML, with pictures of its charts, diagrams and shapes: other programs, such as mail, take nothing else.
import { toBase64 } from '#core/bytes/base64.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import {
  documentHtml,
  type HtmlPicture,
  type HtmlPictures,
} from '#docx/edit/clipboard/other-programs/document-html.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { floatingObjectsOf } from '#docx/model/floating-objects.ts';
import { sourceKey } from '#docx/model/source-ref.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { partPicture } from '#pages/output/pictures/part-picture.ts';
import type { ClipboardContent } from '#pages/shared/clipboard/clipboard.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { itemsOf, objectsOn, type ShownObject } from '#pages/word/objects/object-places.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { boundsOf } from '#shapes/place/frames.ts';
import type { Box, Scene } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';

/** Whoever copies a whole book doesn't want to wait for its pictures. */
const mostPages = 30;

/** `copied` is the piece as a document of its own. */
export async function htmlWithPictures(copied: Uint8Array): Promise<string> {
  // The HTML is written up to twice. The first pass has no pictures and only collects the drawings
  // that stand in the text; the second puts in what `drawnPictures` made of them.
  const model = parseDocx(new OfficePackage(copied));
  const drawings: DrawingImage[] = [];
  const html = documentHtml(model, {
    inLine(drawing) {
      drawings.push(drawing);
      return undefined;
    },
    beside: () => [],
  });
  // Plain text ends here and is spared the layout of its pages, which only the pictures need.
  if (drawings.length === 0 && floatingObjectsOf(model).length === 0) return html;
  return documentHtml(model, await drawnPictures(model, drawings));
}

/** The picture that such a text begins with, for programs that take nothing else. */
export async function firstPicture(
  html: string,
): Promise<Pick<ClipboardContent, 'picture' | 'pictureSize'> | undefined> {
  // Fits `img` tags with exactly these attributes in this order, as `documentHtml` writes them.
  // Without a match the list is empty and `source` stays undefined.
  const [, source, ...size] = /<img src="(data:[^"]+)" width="(\d+)" height="(\d+)">/.exec(html) ?? [];
  if (!source) return undefined;
  const stored = await (await fetch(source)).blob();
  const [width = 0, height = 0] = size.map(Number);
  // A PNG is passed on as it is. Other formats are drawn on a canvas and converted, and one that
  // the browser can't decode gives no picture.
  if (stored.type === 'image/png') return { picture: stored, pictureSize: { width, height } };
  const image = await createImageBitmap(stored).catch(() => undefined);
  if (!image) return undefined;
  // The canvas has the image's own pixels, while `pictureSize` stays the size at which the text
  // shows it.
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return { picture: await canvas.convertToBlob({ type: 'image/png' }), pictureSize: { width, height } };
}

async function drawnPictures(
  model: WordDocumentModel,
  drawings: readonly DrawingImage[],
): Promise<HtmlPictures> {
  // Drawings in the text are found by the object itself, floating ones by the key of the paragraph
  // that they are anchored to.
  const inLine = new Map<DrawingImage, string>();
  const floating = new Map<string, HtmlPicture[]>();
  const pages = new WordPages(model, pageMeasurer(), { locale: region() });
  pages.layOut(() => pages.count >= mostPages);
  // The layout may have made more pages than the limit by the time it stopped, so the limit is
  // applied again. Drawings on later pages get no picture.
  for (let at = 0; at < Math.min(pages.count, mostPages); at++) {
    const page = pages.page(at);
    for (const item of drawnItems(page.items, 0, 0)) {
      // Comparing objects works because the HTML and the layout are made from the same `model`. A
      // drawing that is placed more than once is painted only the first time.
      const drawing = drawings.find(each => each === item.drawing);
      if (!drawing || inLine.has(drawing)) continue;
      const { x, y } = item;
      const { width, height } = drawing;
      inLine.set(drawing, (await painted(pages.partOf(at, [item]), { x, y, width, height })).uri);
    }
    // Those in the text were handled by the loop above.
    for (const object of objectsOn(pages, at).filter(({ inline }) => !inline)) {
      const picture =
        storedPicture(object) ??
        (await painted(pages.partOf(at, itemsOf(page, object)), boundsOf(object.frame)));
      const anchor = sourceKey(object.anchor);
      // One paragraph can anchor several objects; they are kept in the order in which they are
      // met.
      floating.set(anchor, [...(floating.get(anchor) ?? []), picture]);
    }
  }
  return {
    inLine: drawing => inLine.get(drawing),
    beside: paragraph => floating.get(sourceKey(paragraph)) ?? [],
  };
}

/** A photo that is shown as it is needs no other dots. */
function storedPicture({ kind, frame, model }: ShownObject): HtmlPicture | undefined {
  // Only an unturned picture with its data at hand qualifies. Anything that changes its looks,
  // such as a crop, an outline or a flip, means it has to be painted.
  if (kind !== 'picture' || !('dataUri' in model) || frame.rotation !== 0) return undefined;
  const { crop, outline, effects, flipH, flipV, shape } = model;
  const uri = pictureUri(model.dataUri);
  if (crop || outline || effects || flipH || flipV || shape || !uri?.startsWith('data:image/'))
    return undefined;
  // Frames are in points and HTML sizes in pixels: 90 points become 120.
  return { uri, width: frame.width * pixelsPerPoint, height: frame.height * pixelsPerPoint };
}

/**
 * Images are decoded before painting starts, and only then is the part drawn. The width and height
 * in the answer come from `partPicture`.
 */
async function painted(part: Scene, frame: Box): Promise<HtmlPicture> {
  const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
  const images = await loadSceneImages(part, { decode: decodePicture, createCanvas });
  const { canvas, size } = partPicture(part, images, frame);
  const png = await (await canvas.convertToBlob({ type: 'image/png' })).arrayBuffer();
  return { uri: `data:image/png;base64,${toBase64(new Uint8Array(png))}`, ...size };
}

type DrawnItem = Extract<PlacedItem, { readonly kind: 'frame' | 'paint' }>;

/** Those that show a drawing, as they stand on the page. */
function drawnItems(items: readonly PlacedItem[], x: number, y: number): readonly DrawnItem[] {
  // Items in a frame are placed relative to it, so the offsets are added on the way down: an item
  // at 10, 20 in a frame at 50, 100 stands at 60, 120. The result is a copy, and the page's own
  // items stay as they are.
  return items.flatMap(item => {
    if (item.kind !== 'frame' && item.kind !== 'paint') return [];
    const placed = { ...item, x: x + item.x, y: y + item.y };
    if (item.drawing) return [placed];
    // A turned frame isn't entered, as adding offsets doesn't give the place of something that is
    // rotated.
    return item.kind === 'frame' && !item.turn ? drawnItems(item.items, placed.x, placed.y) : [];
  });
}
