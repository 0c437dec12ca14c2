// A copied text as HTML, with pictures of its charts, diagrams and shapes: other programs, such as mail, take nothing else.
import { toBase64 } from '#core/bytes/base64.ts';
import { documentHtml } from '#docx/edit/clipboard/document-html.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { partPicture } from '#pages/output/pictures/part-picture.ts';
import type { ClipboardContent } from '#pages/shared/clipboard.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';

/** Whoever copies a whole book doesn't want to wait for its pictures. */
const mostPages = 30;

export async function htmlWithPictures(model: WordDocumentModel): Promise<string> {
  const drawings: DrawingImage[] = [];
  const html = documentHtml(model, drawing => {
    drawings.push(drawing);
    return undefined;
  });
  if (drawings.length === 0) return html;
  const pictures = await drawnPictures(model, drawings);
  return documentHtml(model, drawing => pictures.get(drawing));
}

/** The picture that such a text begins with, for programs that take nothing else. */
export async function firstPicture(
  html: string,
): Promise<Pick<ClipboardContent, 'picture' | 'pictureSize'> | undefined> {
  const [, source, ...size] = /<img src="(data:[^"]+)" width="(\d+)" height="(\d+)">/.exec(html) ?? [];
  if (!source) return undefined;
  const stored = await (await fetch(source)).blob();
  const [width = 0, height = 0] = size.map(Number);
  if (stored.type === 'image/png') return { picture: stored, pictureSize: { width, height } };
  const image = await createImageBitmap(stored).catch(() => undefined);
  if (!image) return undefined;
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return { picture: await canvas.convertToBlob({ type: 'image/png' }), pictureSize: { width, height } };
}

async function drawnPictures(
  model: WordDocumentModel,
  drawings: readonly DrawingImage[],
): Promise<ReadonlyMap<DrawingImage, string>> {
  const found = new Map<DrawingImage, string>();
  const pages = new WordPages(model, pageMeasurer(), { locale: region() });
  pages.layOut(() => pages.count >= mostPages);
  for (let page = 0; page < Math.min(pages.count, mostPages); page++) {
    for (const item of drawnItems(pages.page(page).items, 0, 0)) {
      const drawing = drawings.find(each => each === item.drawing);
      if (!drawing || found.has(drawing)) continue;
      const part = pages.partOf(page, [item]);
      const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
      const images = await loadSceneImages(part, { decode: decodePicture, createCanvas });
      const { x, y } = item;
      const { canvas } = partPicture(part, images, { x, y, width: drawing.width, height: drawing.height });
      const png = await (await canvas.convertToBlob({ type: 'image/png' })).arrayBuffer();
      found.set(drawing, `data:image/png;base64,${toBase64(new Uint8Array(png))}`);
    }
  }
  return found;
}

type DrawnItem = Extract<PlacedItem, { readonly kind: 'frame' | 'paint' }>;

/** Those that show a drawing, as they stand on the page. */
function drawnItems(items: readonly PlacedItem[], x: number, y: number): readonly DrawnItem[] {
  return items.flatMap(item => {
    if (item.kind !== 'frame' && item.kind !== 'paint') return [];
    const placed = { ...item, x: x + item.x, y: y + item.y };
    if (item.drawing) return [placed];
    return item.kind === 'frame' && !item.turn ? drawnItems(item.items, placed.x, placed.y) : [];
  });
}
