// Elements that come with a size of their own.
import { fromBase64 } from '#core/bytes/base64.ts';
import { dataUrlImage, numericCss, type StyleMap } from '#pptx/generate/css/declarations.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';
import { readRawImageDimensions } from '#pptx/stored/media/picture-size.ts';
import { imageMimeToExtension } from '#shapes/pictures/picture-data.ts';
import { lengthIn } from './box.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** Of pictures and drawings, in pixels, in the proportions that the style leaves them; nothing for other elements. */
export function naturalSize({ tagName, attrs }: HtmlElement, css: StyleMap): Size | undefined {
  if (tagName !== 'img' && tagName !== 'svg') return undefined;
  const said = {
    width: lengthIn(css.width ?? attrs.width, undefined),
    height: lengthIn(css.height ?? attrs.height, undefined),
  };
  const stored = tagName === 'svg' ? viewBoxSize(attrs.viewbox) : storedSize(attrs.src);
  const own = stored ?? { width: said.width ?? 300, height: said.height ?? 150 };
  if (said.width === undefined && said.height === undefined) return own;
  const ratio = own.width / own.height;
  return {
    width: said.width ?? said.height! * ratio,
    height: said.height ?? said.width! / ratio,
  };
}

function viewBoxSize(viewBox: string | undefined): Size | undefined {
  const [, , width = 0, height = 0] = (viewBox ?? '').split(/[\s,]+/).map(number => numericCss(number));
  return width > 0 && height > 0 ? { width, height } : undefined;
}

function storedSize(source: string | undefined): Size | undefined {
  const picture = dataUrlImage(source);
  if (!picture) return undefined;
  // The header tells it, and pictures can be large; base64 is read in groups of four.
  const head = fromBase64(picture.imageBase64.slice(0, 400_000));
  return readRawImageDimensions(head, imageMimeToExtension(picture.imageContentType));
}
