// Looks at a slide that is written as HTML before it becomes one: its author can still mend it.
import { computeStyle, pageStyle } from '#pptx/generate/css/computed-style.ts';
import { classesOf, descendantsOf, parseHtml } from '#pptx/generate/css/html-tree.ts';
import { parseCssRules } from '#pptx/generate/css/rules.ts';
import { areaOf, type Bounds, sharedBounds } from '#pptx/generate/layout-fit/bounds.ts';
import { type DrawnShape, findSlideContainer, type HtmlReading, parseHtmlShapes } from './html-shapes.ts';

/**
 * In pixels, as the container has to declare them in its CSS.
 */
export interface DocumentSize {
  readonly width: number;
  readonly height: number;
}

/** A sentence for each fault; none when the slide can be made. */
export function validateOfflineHtmlSlide(
  html: string,
  documentSize: DocumentSize,
  reading?: HtmlReading,
): string[] {
  // The containers are counted in the parsed tree, while the other checks search the text of the
  // document itself.
  const elements = descendantsOf(parseHtml(html));
  const containers = elements.filter(element => classesOf(element).includes('slide-container'));
  // Size and overlaps are looked at only with exactly one container: findSlideContainer throws
  // when there is none and would take the first of several.
  const isOne = containers.length === 1;
  const isRemote = /<img\b[^>]*\ssrc\s*=\s*["']https?:\/\//i.test(html);
  return [
    ...(/<!doctype html/i.test(html) ? [] : ['Missing <!DOCTYPE html>.']),
    ...(isOne ? [] : ['Expected exactly one .slide-container.']),
    ...(/<script\b/i.test(html) ? ['Script tags are not allowed.'] : []),
    ...(/<(?:canvas|iframe|video)\b/i.test(html)
      ? [
          `A canvas, iframe or video shows nothing here. Write a chart as <div data-pptx-chart='{"labels":["Q1"],"series":[{"name":"Sales","values":[4]}]}'>.`,
        ]
      : []),
    ...(isRemote ? ['Remote image URLs are not allowed.'] : []),
    ...(isOne ? sizeErrors(html, documentSize) : []),
    ...(isOne ? collidingTextErrors(html, reading) : []),
  ];
}

/**
 * Takes the computed style, so a size from a style rule counts, too.
 */
function sizeErrors(html: string, documentSize: DocumentSize): string[] {
  const container = findSlideContainer(parseHtml(html));
  const { css } = computeStyle(container, pageStyle, parseCssRules(html));
  return (['width', 'height'] as const).flatMap(side => {
    // Only plain pixels are a size here. “1280px” gives 1280; “100%”, “80rem” or no width at all
    // leave pixels undefined, which is told as a fault.
    const [, pixels] = /^\s*(-?\d+(?:\.\d+)?)px\s*$/i.exec(css[side] ?? '') ?? [];
    // Leaves room for rounding: 1279.97px passes for 1280, 1279.9px doesn't.
    const isRight = pixels !== undefined && Math.abs(Number(pixels) - documentSize[side]) <= 0.05;
    return isRight ? [] : [`.slide-container must define ${side}: ${documentSize[side]}px.`];
  });
}

/** What two texts may share of the smaller one's box. */
const mostShared = 0.3;
/**
 * After so many the search ends, so that a crowded slide doesn't bury its author in pairs.
 */
const mostErrors = 4;

/**
 * Compares each pair once, since the second text is taken from those after the first. The extent
 * goes before the frame where there is one.
 */
export function collidingTextErrors(html: string, reading?: HtmlReading): string[] {
  const errors: string[] = [];
  const texts = textShapes(html, reading);
  for (const [index, first] of texts.entries())
    for (const second of texts.slice(index + 1)) {
      // A text of 100 by 20 and one of 100 by 40 that share 100 by 8 have 800 of 2000 in common:
      // 40%, which is told. If they shared 100 by 5 it would be 25%, which passes.
      const share = sharedPart(first.extent ?? first, second.extent ?? second);
      if (share < mostShared) continue;
      const quoted = [first, second].map(({ text }) => `"${text!.trim().slice(0, 40)}"`).join(' and ');
      errors.push(
        `Text overlaps text: ${quoted} share ${Math.round(share * 100)}% of the smaller box. Give the first block the height its wrapped lines need, move the second down, or shorten the copy.`,
      );
      if (errors.length === mostErrors) return errors;
    }
  return errors;
}

/**
 * Only text with something other than blanks in it is kept, which is why the caller may count on
 * text being there. A single chart without numbers makes the reading throw, and then no overlaps
 * are told at all.
 */
function textShapes(html: string, reading?: HtmlReading): DrawnShape[] {
  try {
    return parseHtmlShapes(html, reading).shapes.filter(
      (shape): shape is DrawnShape => shape.kind === 'text' && Boolean(shape.text?.trim()),
    );
  } catch {
    // What can't be read at all is told when the slide is made.
    return [];
  }
}

/**
 * Measured against the smaller box, so a small label that lies wholly on a long text counts as
 * 100%. Boxes without an area give 0 and not a division by zero.
 */
function sharedPart(one: Bounds, other: Bounds): number {
  const shared = sharedBounds(one, other);
  const smaller = Math.min(areaOf(one), areaOf(other));
  return shared && smaller > 0 ? areaOf(shared) / smaller : 0;
}
