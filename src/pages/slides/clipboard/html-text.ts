// Text with its look on the way to other programs and from them.

import { serialize } from '#core/lossless/node.ts';
import { HtmlLists } from '#core/xml/html-lists.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { adoptedMath, equationAttribute, equationHtml } from '#math/edit/carried-math.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { blockTags } from '#pages/shared/clipboard/html/block-tags.ts';
import { hexColor } from '#pages/shared/clipboard/html/css-colors.ts';
import { foreignPage } from '#pages/shared/clipboard/html/foreign-page.ts';
import { lineOf } from '#pptx/edit/text/runs/line-runs.ts';
import { textOfEquation } from '#text/reading/equation-markup.ts';

/**
 * Signs become numeric references, such as a<b to a&#60;b, which also keeps quotes from ending an
 * attribute. The breaks have to come afterwards, or their own angle brackets would be escaped.
 */
const escaped = (text: string): string =>
  text.replace(/[&<>"]/g, sign => `&#${sign.charCodeAt(0)};`).replaceAll('\v', '<br>');

/** `colorOf` gives the color that a reference to the theme stands for. */
export function htmlOfLines(
  lines: readonly SlideTextLine[],
  colorOf: (color: string) => string | undefined,
): string {
  const runHtml = ({ text, ...look }: SlideTextRun): string => {
    const { fontName, fontSize, bold, italic, underline, strikethrough, hyperlink, baseline = 0 } = look;
    // A color that colorOf can't resolve is left out of the style, as is a highlight.
    const color = look.color && colorOf(look.color);
    const marked = look.highlightColor && colorOf(look.highlightColor);
    // Both kinds of line share one property; as two declarations the second would replace the
    // first.
    const lines = [underline && 'underline', strikethrough && 'line-through'].filter(Boolean).join(' ');
    const style = [
      fontName && `font-family:'${fontName.replaceAll("'", '')}'`,
      fontSize && `font-size:${fontSize}pt`,
      bold && 'font-weight:bold',
      italic && 'font-style:italic',
      lines && `text-decoration:${lines}`,
      color && `color:${color}`,
      marked && `background-color:${marked}`,
    ].filter(Boolean);
    // Equations go out as their own markup, so the run's plain text, baseline and link are not
    // written.
    if (look.equation)
      return `<span style="${escaped(style.join(';'))}">${equationHtml(parseXmlText(look.equation))}</span>`;
    const tag = baseline > 0 ? 'sup' : baseline < 0 ? 'sub' : undefined;
    const letters = tag ? `<${tag}>${escaped(text)}</${tag}>` : escaped(text);
    const span = `<span style="${escaped(style.join(';'))}">${letters}</span>`;
    return hyperlink?.kind === 'url' ? `<a href="${escaped(hyperlink.url)}">${span}</a>` : span;
  };
  // Words without the end of their paragraph are no item elsewhere.
  if (lines.length === 1) return lines[0]!.runs.map(runHtml).join('') || '<br>';
  const items = lines.filter(line => tagOf(line));
  // The shallowest item sets the outermost depth: levels 2 and 3 become depths 1 and 2. Without
  // items this is Infinity, but then no line gets as far as using it.
  const least = Math.min(...items.map(({ level }) => level));
  // Remembers which lists are open from one line to the next, so the lines have to pass through it
  // in order. A plain paragraph closes them first, and the last call of end closes what is still
  // open.
  const lists = new HtmlLists();
  const html = lines.map(line => {
    const inner = line.runs.map(runHtml).join('') || '<br>';
    const tag = tagOf(line);
    if (!tag) return `${lists.end()}<p>${inner}</p>`;
    return lists.item(tag, line.level - least + 1, countedFrom(line), inner);
  });
  return html.join('') + lists.end();
}

/**
 * Numbering wins where a line has both a number format and a bullet sign.
 */
const tagOf = ({ bulletNumberingFormat, bulletChar }: SlideTextLine) =>
  bulletNumberingFormat ? 'ol' : bulletChar ? 'ul' : undefined;

/** Numbers as HTML names them, by how their schemes here begin. */
const numberings = [
  ['alphaLc', 'a'],
  ['alphaUc', 'A'],
  ['romanLc', 'i'],
  ['romanUc', 'I'],
] as const;

/**
 * A number text of "3." gives start="3". Text without leading digits parses to NaN, which fails
 * the comparison and leaves the attribute out, as 1 does.
 */
function countedFrom({ bulletNumberingFormat = '', bulletNumberText }: SlideTextLine): string {
  const type = numberings.find(([scheme]) => bulletNumberingFormat.startsWith(scheme))?.[1];
  const first = Number.parseInt(bulletNumberText ?? '', 10);
  return `${type ? ` type="${type}"` : ''}${first > 1 ? ` start="${first}"` : ''}`;
}

/** Points. */
const sizeUnits: Readonly<Record<string, number>> = { pt: 1, px: 0.75 };

/** Color, size and face. */
function ownLetters({ color, fontSize, fontFamily }: CSSStyleDeclaration): CharacterLook {
  const hex = hexColor(color);
  // Sizes in other units, such as em or percent, don't match and are left out; 12px becomes 9
  // points.
  const [, size, unit = ''] = /^([\d.]+)(pt|px)$/.exec(fontSize) ?? [];
  const fontName = fontFamily.split(',')[0]!.replace(/["']/g, '').trim();
  return {
    ...(hex && { color: hex }),
    ...(size && { fontSize: Number(size) * sizeUnits[unit]! }),
    ...(fontName && { fontName }),
  };
}

/**
 * What HTML says of characters. Sizes and faces of other programs would tear a slide's text apart: only who asks for them
 * gets them.
 */
function lookFrom(
  element: Element,
  around: CharacterLook,
  keepsLooks: boolean,
): CharacterLook & Partial<SlideTextRun> {
  const { style } = element as HTMLElement;
  const tag = element.localName;
  const weight = style?.fontWeight;
  // An element without a style yields the word undefined here, which matches neither kind of line.
  const lines = `${style?.textDecorationLine} ${style?.textDecoration}`;
  const href = tag === 'a' ? element.getAttribute('href') : null;
  // A b or strong element that sets a normal weight itself doesn't make its text bold.
  const isPlain = weight === 'normal' || weight === '400';
  // What the element says comes after what it inherits and so replaces it. Links are taken only
  // for http, https and mailto addresses.
  return {
    ...around,
    ...((tag === 'b' || tag === 'strong' || weight === 'bold' || Number(weight) >= 600) &&
      !isPlain && { bold: true }),
    ...((tag === 'i' || tag === 'em' || style?.fontStyle === 'italic') && { italic: true }),
    ...((tag === 'u' || lines.includes('underline')) && { underline: true }),
    ...((tag === 's' || tag === 'del' || lines.includes('line-through')) && { strikethrough: true }),
    ...((tag === 'sup' || style?.verticalAlign === 'super') && { baseline: 30 }),
    ...((tag === 'sub' || style?.verticalAlign === 'sub') && { baseline: -25 }),
    ...(keepsLooks && style && ownLetters(style)),
    ...(href && /^(?:https?|mailto):/i.test(href) && { hyperlink: { kind: 'url', url: href } as const }),
  };
}

/**
 * Blank text directly within these is layout of the HTML, not content.
 */
const tableParts = new Set(['table', 'thead', 'tbody', 'tfoot', 'tr']);
const unseen = new Set(['head', 'script', 'style', 'title', 'meta', 'template']);

type ListLook = Pick<SlideTextLine, 'level'> & Partial<SlideTextLine>;

/** Points. */
const hanging = 22.5;

/** An item of a list that stands in a paragraph, which may be an item itself. */
function itemIn(list: HTMLElement, { level, bulletChar, bulletNumberingFormat }: ListLook): ListLook {
  // A list in a plain paragraph starts at level 0, one within an item goes a level deeper, up to
  // 8. Level 1 has a margin of 22.5 × 2 = 45 points, with the first line hanging back by 22.5.
  const own = bulletChar || bulletNumberingFormat ? Math.min(8, level + 1) : 0;
  return {
    level: own,
    marginLeftPt: hanging * (own + 1),
    indentPt: -hanging,
    ...(list instanceof HTMLOListElement
      ? {
          bulletNumberingFormat: `${numberings.find(([, type]) => type === list.type)?.[0] ?? 'arabic'}Period`,
          ...(list.start > 1 && { bulletNumberingStartAt: list.start }),
        }
      : { bulletChar: '•', bulletFont: 'Arial' }),
  };
}

/** What an element carries that came from a document with equations. */
function equationIn(element: Element): Pick<SlideTextRun, 'text' | 'equation'> | undefined {
  // Without the attribute, or if its markup yields no equation, the element is read like any
  // other.
  const markup = element.getAttribute(equationAttribute);
  const node = markup ? adoptedMath(markup, { letters: drawingLetters() }) : undefined;
  if (!node) return undefined;
  const equation = serialize(node);
  return { equation, text: textOfEquation(equation) };
}

/** The paragraphs of a piece of HTML; each run says only what the HTML says. `keepsLooks`: its letters, too. */
export function linesOfHtml(html: string, keepsLooks = false): readonly SlideTextLine[] {
  const lines: SlideTextLine[] = [];
  let runs: SlideTextRun[] = [];
  // Tells whether a paragraph is due even if its text turns out empty; end adds no line without
  // it.
  let isOpen = false;
  // Closes the current paragraph and resets runs and isOpen for the next. A lone br opens a
  // paragraph and then loses its break here, which leaves an empty line.
  const end = (paragraph: ListLook) => {
    const last = runs.at(-1);
    // The line end before the paragraph's own shows nothing.
    if (last?.text.endsWith('\v')) runs[runs.length - 1] = { ...last, text: last.text.slice(0, -1) };
    if (isOpen) lines.push(lineOf({ text: '', runs: [], ...paragraph }, runs));
    runs = [];
    isOpen = false;
  };
  // Walks the tree in document order. The look, the list level and whether white space is kept are
  // passed down, while lines, runs and isOpen are shared by the whole walk.
  const visit = (node: Node, look: CharacterLook, paragraph: ListLook, keeps: boolean) => {
    if (node.nodeType === Node.TEXT_NODE) {
      const raw = node.textContent ?? '';
      const text = keeps ? raw.replace(/\r?\n/g, '\v') : raw.replace(/[ \t\r\n]+/g, ' ');
      // Trimming takes no-break spaces, too, so they are asked for separately: text with one
      // counts as content.
      const isBlank = text.trim() === '' && !text.includes('\u00a0');
      const isBetweenCells = isBlank && tableParts.has(node.parentElement?.localName ?? '');
      // A blank at the start of a paragraph is dropped, but a single space between runs stays, or
      // the words around it would grow together.
      if (text === '' || isBetweenCells || (isBlank && (runs.length === 0 || (!keeps && text !== ' '))))
        return;
      runs.push({ ...look, text: runs.length === 0 && !keeps ? text.trimStart() : text });
      isOpen = true;
      return;
    }
    if (!(node instanceof Element) || unseen.has(node.localName)) return;
    const equation = equationIn(node);
    if (equation) {
      runs.push({ ...look, ...equation });
      isOpen = true;
      return;
    }
    const tag = node.localName;
    if (tag === 'br') {
      runs.push({ ...look, text: '\v' });
      isOpen = true;
      return;
    }
    const isBlock = blockTags.has(tag);
    // Text before a block becomes a line with the look of the paragraph around it. The count of
    // lines is taken only after that, so it shows whether the children made lines themselves.
    const isList = tag === 'ul' || tag === 'ol';
    // A list within an item ends the item's own text.
    if (isBlock) end(paragraph);
    const before = lines.length;
    const next = isList ? itemIn(node as HTMLElement, paragraph) : paragraph;
    for (const child of node.childNodes)
      visit(child, lookFrom(node, look, keepsLooks), next, keeps || tag === 'pre');
    // Paragraphs of a cell are lines of their own.
    const isInRow = (tag === 'td' || tag === 'th') && lines.length === before;
    // The tab goes in only if the cell made no lines and another follows: cells Bo and 3 become
    // "Bo\t3".
    if (isInRow && node.nextElementSibling) runs.push({ ...look, text: '\t' });
    if (isBlock) {
      // An empty p or li still counts as a line, but an item whose content already became lines
      // gets no empty one after them.
      isOpen ||= (tag === 'p' || tag === 'li') && lines.length === before;
      end(paragraph);
    }
  };
  visit(foreignPage(html).body, {}, { level: 0 }, false);
  // Closes loose text that no block has ended; if nothing is open, it adds nothing.
  end({ level: 0 });
  return lines;
}
