// Slides that a script writes as HTML: free ones, or free content on a layout of the template.
import { toBase64 } from '#core/bytes/base64.ts';
import { decodeHtmlEntities } from '#core/xml/html-entities.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { collidingTextErrors, validateOfflineHtmlSlide } from '#pptx/generate/html-slide/check-html.ts';
import type { HtmlShape } from '#pptx/generate/html-slide/html-shapes.ts';
import type { MeasureText } from '#pptx/generate/html-slide/layout/inline.ts';
import { htmlSlideToPptxOperations, shapeOperations } from '#pptx/generate/html-slide/slide-operations.ts';
import type { Bounds } from '#pptx/generate/layout-fit/bounds.ts';
import { calculateLayoutContentFit, type FitTransform } from '#pptx/generate/layout-fit/content-fit.ts';
import { type ReadFile, resolveImage } from '#pptx/generate/slide/picture-source.ts';
import { emuPerPixel, pointsPerPixel } from '#types/units.ts';

export interface HtmlSlideQuestion {
  readonly html: string;
  readonly slideIndex: number;
  readonly firstId: number;
  readonly widthEmu: number;
  readonly heightEmu: number;
  /** The area of a layout that the content has to keep to; without one the slide is all its own. */
  readonly area?: Bounds | undefined;
  readonly measure?: MeasureText | undefined;
  /** For pictures that are named by their path. */
  readonly readFile: ReadFile;
}

export interface HtmlSlideEdits {
  readonly operations: readonly PptxEditOperation[];
  /** What the author should look at: text on text. */
  readonly warnings: readonly string[];
}

/** Fails with all that keeps the document from being a slide. */
export function htmlSlideEdits(question: HtmlSlideQuestion): HtmlSlideEdits {
  const { slideIndex, firstId, area, measure } = question;
  const html = withPictures(withWholeCharts(question.html), question.readFile);
  const slide = { width: question.widthEmu / emuPerPixel, height: question.heightEmu / emuPerPixel };
  // Content that shrank from the whole slide into a part of it would have small letters.
  const size = area && { width: area.width / pointsPerPixel, height: area.height / pointsPerPixel };
  const reading = { measure, size };
  const warnings = collidingTextErrors(html, reading);
  const errors = validateOfflineHtmlSlide(html, slide, reading).filter(error => !warnings.includes(error));
  if (errors.length > 0) throw new Error(errors.join('\n'));
  const { operations, shapes } = htmlSlideToPptxOperations({ html }, slideIndex, firstId, reading);
  if (!area) return { operations, warnings };
  const placed = shapes.map(shape =>
    moved(shape, { scale: 1, offsetLeft: area.left, offsetTop: area.top, fitted: true }),
  );
  const fit = calculateLayoutContentFit(placed, area);
  const fitted = placed.flatMap((shape, index) =>
    shapeOperations(fit.fitted ? moved(shape, fit) : shape, slideIndex, String(firstId + index)),
  );
  return { operations: fitted, warnings };
}

/** An apostrophe in a chart's words doesn't end its attribute. */
const withWholeCharts = (html: string) =>
  html.replace(
    /(\sdata-pptx-chart\s*=\s*)'(\{[\s\S]*?\})'(?=[\s/>])/g,
    (_, name: string, json: string) => `${name}'${json.replaceAll("'", '&#39;')}'`,
  );

const withPictures = (html: string, readFile: ReadFile) =>
  html.replace(
    /(<img\b[^>]*?\ssrc\s*=\s*)(["'])(?!data:|https?:|asset:)([^"']+)\2/gi,
    (_, before: string, quote: string, path: string) => {
      const { contentType, bytes } = resolveImage({ path: decodeHtmlEntities(path) }, readFile);
      return `${before}${quote}data:${contentType};base64,${toBase64(bytes)}${quote}`;
    },
  );

const lengths = /(?:^(?:left|top|width|height|fontSize|sizePt)|Pt|Px)$/;

/** A shape in its new place; all lengths within it shrink with it. */
function moved(shape: HtmlShape, { scale, offsetLeft, offsetTop }: FitTransform): HtmlShape {
  const scaled = <Value>(value: Value, name = ''): Value => {
    if (typeof value === 'number') return (lengths.test(name) ? value * scale : value) as Value;
    if (Array.isArray(value))
      return value.map(each =>
        scaled(each, /^(?:columnWidths|rowHeights)$/.test(name) ? 'width' : ''),
      ) as Value;
    if (typeof value !== 'object' || value === null) return value;
    const entries = Object.entries(value).map(([key, each]) => [key, scaled(each, key)]);
    return Object.fromEntries(entries) as Value;
  };
  const place = { left: shape.left * scale + offsetLeft, top: shape.top * scale + offsetTop };
  const next = { ...scaled(shape), ...place };
  if (next.kind === 'table') return { ...next, table: { ...next.table, ...place } };
  return next.kind === 'chart' ? next : { ...next, shape: { ...next.shape, ...place } };
}
