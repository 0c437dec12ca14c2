// Drawings (SVG) as they are shown: in the colors of the theme where they name these, and with a size of their own.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { drawnElements, themeClasses } from './read-svg.ts';
import { numbers, parseDeclarations } from './values.ts';

/**
 * Global for `matchAll`, which works on a copy, so no position is carried over from one call to
 * the next.
 */
const themeClass = /\bMsftOfcThm_(\w+?)_(Fill|Stroke)(?:_v2)?\b/g;

/** Without a prolog. Nothing for a text that holds no drawing. */
export function shownSvg(text: string, colors: ColorsBySlot): string | undefined {
  const start = text.search(/<svg[\s>]/);
  if (start < 0) return undefined;
  // Makes a line break or tab after the tag's name a space, so that the start always reads the
  // same.
  const plain = text.slice(start).replace(/^<svg\s/, '<svg ');
  const head = plain.slice(0, plain.indexOf('>'));
  // A size in percent doesn't count as one. The `\S*` is needed because the match could otherwise
  // give back a digit: `100%` would pass as `10`.
  const hasSize = /\swidth=["'][\d.]+(?!\S*%)/.test(head) && /\sheight=["'][\d.]+(?!\S*%)/.test(head);
  const isThemed = plain.includes('MsftOfcThm_');
  // Nothing to change, so the text goes back without being parsed.
  if (hasSize && !isThemed) return plain;
  const document = parseLossless(plain);
  const root = first(document, 'svg');
  if (!root) return undefined;
  if (!hasSize) giveSize(root);
  if (isThemed) {
    for (const name of drawnElements) for (const each of walk(root, name)) paintElement(each, colors);
    for (const sheet of walk(root, 'style')) paintRules(sheet, colors);
  }
  return serialize(document);
}

function giveSize(root: LosslessNode): void {
  const [, , width = 0, height = 0] = numbers(attribute(root, 'viewBox') ?? '');
  // Without a usable view box there is nothing to derive a size from, and the drawing stays as it
  // is.
  if (!(width > 0 && height > 0)) return;
  setAttribute(root, 'width', String(width));
  setAttribute(root, 'height', String(height));
}

const colorOf = (name: string, colors: ColorsBySlot) => colors[themeClasses[name] ?? ''];

function paintElement(element: LosslessNode, colors: ColorsBySlot): void {
  for (const [, name = '', kind = ''] of (attribute(element, 'class') ?? '').matchAll(themeClass)) {
    const color = colorOf(name, colors);
    const property = kind.toLowerCase();
    // A part without a fill or outline stays without it, and a slot that has no color leaves what
    // the drawing says.
    if (!color || attribute(element, property) === 'none') continue;
    // A declaration in `style` would win over the attribute set below, so it has to go; the others
    // are kept.
    const kept = [...parseDeclarations(attribute(element, 'style') ?? '')].filter(
      ([own]) => own !== property,
    );
    if (kept.length > 0)
      setAttribute(element, 'style', kept.map(([own, value]) => `${own}:${value}`).join(';'));
    else removeAttribute(element, 'style');
    setAttribute(element, property, color);
  }
}

/** The drawing's own rules say the colors that the theme had when it was made. */
function paintRules(sheet: LosslessNode, colors: ColorsBySlot): void {
  const text = textContent(sheet);
  const painted = text.replace(/([^{}]*)\{([^{}]*)\}/g, (rule, selectors: string, block: string) => {
    // The first theme class among the selectors decides for the whole rule. Rules without one are
    // returned unchanged.
    const [[, name = '', kind = ''] = []] = selectors.matchAll(themeClass);
    const color = colorOf(name, colors);
    // The name must follow the start, a semicolon or a space and be followed by a colon, so
    // `fill-opacity` isn't taken for `fill`. With accent1 at `#00AA00`, `fill:#4472C4` becomes
    // `fill:#00AA00`.
    const property = new RegExp(`(^|[;\\s])(${kind.toLowerCase()})\\s*:[^;]*`, 'i');
    return color && kind ? `${selectors}{${block.replace(property, `$1$2:${color}`)}}` : rule;
  });
  if (painted !== text) sheet.children.splice(0, sheet.children.length, painted);
}
