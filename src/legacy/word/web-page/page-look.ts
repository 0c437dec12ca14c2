// What the style of an element means for text, paragraphs and cells.
import type { Alignment, BorderSpec } from '#docx/model/new-content.ts';
import type { WebLook, WebSetting, WebSide } from '#docx/model/web-content.ts';
import { normalizeColor } from '#pptx/generate/css/colors.ts';
import type { ComputedStyle } from '#pptx/generate/css/computed-style.ts';
import { boxValuesPx, numericCss, parseStyle, type StyleMap } from '#pptx/generate/css/declarations.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';

/**
 * CSS has 96 pixels to the inch, and there are 72 points to it: 40 pixels are 30 points.
 */
export const pointsPerPixel = 0.75;

/** The face of pages that name none. */
const usualFamily = 'Times New Roman';

/**
 * For the sizes 1 to 7 of `font`: size 3 takes the entry at index 2, 16 pixels. Relative sizes
 * such as "+1" don't pass the check below and are left out.
 */
const sizesByNumber = ['10px', '13px', '16px', '18px', '24px', '32px', '48px'];

/** What the attributes of older pages say, as a style that gives way to the element's own. */
export function withOlderLooks(element: HtmlElement): HtmlElement {
  const { tagName, attrs } = element;
  const { align, bgcolor, color, face, size = '' } = attrs;
  const isText = tagName === 'font';
  // On pictures and tables `align` places the thing itself, not the text within, so it isn't made
  // a `text-align` there.
  const said = [
    align && tagName !== 'img' && tagName !== 'table' && `text-align:${align}`,
    tagName === 'center' && 'text-align:center',
    tagName === 'pre' && 'white-space:pre-wrap',
    bgcolor && `background-color:${bgcolor}`,
    isText && color && `color:${color}`,
    isText && face && `font-family:${face}`,
    isText && /^[1-7]$/.test(size) && `font-size:${sizesByNumber[Number(size) - 1]}`,
  ].filter(Boolean);
  // The element's own style comes last and so wins over the attributes. The tree isn't changed:
  // callers get a copy.
  return said.length > 0
    ? { ...element, attrs: { ...attrs, style: `${said.join(';')};${attrs.style ?? ''}` } }
    : element;
}

/**
 * Sizes are rounded to half points, the finest step that Word knows: 13 pixels are 9.75 points and
 * become 10. Raised or lowered letters of 13.28 pixels are first brought back to 16, which gives
 * 12 points.
 */
export function lettersOf({ look }: ComputedStyle, isLink: boolean, isHeading: boolean): WebLook {
  const { bold, italic, underline, strike, baseline, highlight } = look;
  // Only "#" and six digits are kept, without any digits for opacity behind them. Headings without
  // a color are told to be black, so that no color of a heading style shows through.
  const color = look.color?.slice(0, 7) ?? (isHeading ? '#000000' : undefined);
  const raised = baseline > 0 ? 'superscript' : baseline < 0 ? 'subscript' : undefined;
  // Raised letters are small by themselves.
  const size = Math.round((look.sizePx / (raised ? 0.83 : 1)) * pointsPerPixel * 2) / 2;
  // Links get neither underline nor color from the page. What doesn't apply is left out rather
  // than set to false.
  return {
    family: look.family ?? usualFamily,
    ...(size >= 1 && { size }),
    ...(bold && { bold }),
    ...(italic && { italic }),
    ...(underline && !isLink && { underline }),
    ...(strike && { strike }),
    ...(raised && { raised }),
    ...(color && !isLink && { color }),
    ...(highlight && highlight !== '#FFFFFF' && { background: highlight }),
  };
}

/**
 * Word calls justified text "both". Left, unknown and missing values give nothing.
 */
export const alignmentOf = ({ css }: ComputedStyle): Alignment | undefined =>
  ({ center: 'center', right: 'right', end: 'right', justify: 'both' })[
    css['text-align']?.trim().toLowerCase() ?? ''
  ] as Alignment | undefined;

/**
 * Rounded to a tenth, so 15 pixels become 11.3 points; negative distances become 0.
 */
const points = (pixels: number) => Math.max(0, Math.round(pixels * pointsPerPixel * 10) / 10);

/** What a block keeps free above and below it, in points. */
export function gapsOf({ css }: ComputedStyle): { readonly above: number; readonly below: number } {
  const { top, bottom } = boxValuesPx(css, 'margin');
  return { above: points(top), below: points(bottom) };
}

export function settingOf({ css, lineHeightPx, look }: ComputedStyle): WebSetting {
  const { left, right } = boxValuesPx(css, 'margin');
  // Doesn't go through `points`, which would turn the negative indent of a hanging first line into
  // 0: -24 pixels must stay -18 points.
  const firstLine = Math.round(numericCss(css['text-indent']) * pointsPerPixel * 10) / 10;
  // Line heights up to the size of the letters are left out. Larger ones are a minimum, so that a
  // line can still grow: 24 pixels for letters of 16 give at least 18 points.
  const isWide = lineHeightPx !== undefined && lineHeightPx > look.sizePx;
  return {
    ...(left > 0 && { left: points(left) }),
    ...(right > 0 && { right: points(right) }),
    ...(firstLine !== 0 && { firstLine }),
    ...(isWide && { line: [points(lineHeightPx), 'atLeast'] }),
    ...(breaksPage(css) && { isOnNewPage: true }),
  };
}

/**
 * Also asked for `br`, where it makes a page break of a line break. Values such as "avoid" and
 * "auto" give false.
 */
export const breaksPage = (css: StyleMap): boolean =>
  /^(?:always|page|left|right)$/i.test((css['page-break-before'] ?? css['break-before'] ?? '').trim());

/**
 * White counts as no ground, so a white cell takes its row's color in `#row`.
 */
export const groundOf = ({ css }: ComputedStyle): string | undefined => {
  const color = normalizeColor(css['background-color'] ?? css.background);
  return color && color !== '#FFFFFF' ? color : undefined;
};

/**
 * CSS kinds beyond these, such as "groove", find no entry, and `linesOf` then leaves the side
 * without a line.
 */
const lineStyles: Readonly<Record<string, string>> = {
  solid: 'single',
  double: 'double',
  dotted: 'dotted',
  dashed: 'dashed',
};

/** Nothing where the style names no line, or one that isn't drawn. */
export function linesOf({ css }: ComputedStyle): Readonly<Partial<Record<WebSide, BorderSpec>>> {
  const sides = ['top', 'left', 'bottom', 'right'] as const;
  return Object.fromEntries(
    sides.flatMap(side => {
      // A side's own border goes before the common one, while `border-style`, `border-width` and
      // `border-color` go before both for all four sides.
      const all = css[`border-${side}`] ?? css.border ?? '';
      const kind = css['border-style'] ?? all;
      const style = lineStyles[/solid|double|dotted|dashed/i.exec(kind)?.[0].toLowerCase() ?? ''];
      const width = numericCss(css['border-width'] ?? /[\d.]+(?:px|pt)\b/i.exec(all)?.[0], 1);
      if (!style || width <= 0) return [];
      const color = normalizeColor(css['border-color'] ?? all)?.slice(1) ?? 'auto';
      // `sz` counts eighths of a point and is at least 2: "1px solid #336699" gives 0.75 points,
      // so 6, with the color "336699".
      return [[side, { style, sz: Math.max(2, Math.round(width * pointsPerPixel * 8)), color }]];
    }),
  );
}

/** The paper and margins that a page asks for, in points. */
export function paperOf(html: string) {
  // The first rule that names a size or a margin counts; a rule with neither is passed over.
  const pages = Array.from(html.matchAll(/@page[^{]*\{([^}]*)\}/g), ([, rules = '']) => parseStyle(rules));
  const css = pages.find(({ size, margin }) => size ?? margin) ?? {};
  // A size of a single word has no second part, so `height` is undefined and no paper is given.
  // Sides of 72 points or less, one inch, aren't taken either.
  const [width, height] = (css.size ?? '').split(/\s+/).map(each => numericCss(each) * pointsPerPixel);
  const margins = boxValuesPx(css, 'margin');
  const sides = Object.entries(margins).map(([side, pixels]) => [side, pixels * pointsPerPixel] as const);
  return {
    ...(width && height && width > 72 && height > 72
      ? {
          size: { width, height },
          orientation: width > height ? ('landscape' as const) : ('portrait' as const),
        }
      : {}),
    ...(css.margin && { margins: Object.fromEntries(sides) as Record<keyof typeof margins, number> }),
  };
}
