// Text that looks in another document as it did in its own: what the styles of both say otherwise is written into it.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { OwnStyles } from '#docx/edit/clipboard/carried/carried-styles.ts';
import { inheritedFont, isSwitchedOn, styleLook, stylesOf } from '#docx/edit/format/inherited-look.ts';
import {
  alignment,
  exactLines,
  indents,
  lineSpacing,
  type ParagraphChange,
  paragraphProperty,
  spacing,
} from '#docx/edit/format/paragraph-changes.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { fontFamily, fontSize, runSwitch, textColor, underline } from '#docx/edit/format/run-changes.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { textRuns } from '#docx/edit/text/paragraph-marks.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { documentScope } from '#docx/read/scope.ts';
import { StyleResolver } from '#docx/read/styles/style-resolver.ts';

/** `blocks` came from `source`, and have the document's own styles already. */
export function keepSourceLooks(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
): void {
  const root = mainPartRoot(edit, 'styles');
  const { theme } = stylesOf(edit.document.model);
  // The styles are read from a tree parsed anew from the written form, not from the one in the
  // edit. Both resolvers get a function that hands fonts back unchanged, so families are compared
  // as they are named.
  const now = new StyleResolver(root && parseXmlText(serialize(root)), theme, font => font);
  const then = documentScope(source, mainDocumentPart(source), font => font).styles;
  // Pairs the styles, because the blocks name them by this document's ids while the old looks have
  // to be asked for by the ids of the source.
  const before = new StylePairs(root, source);
  for (const paragraph of paragraphsIn(blocks)) {
    const style = styleIn(first(paragraph, 'pPr'), 'pStyle');
    const wasStyle = before.idOf('paragraph', style);
    // The old look comes from the source's resolver with the source's id, the new one from this
    // document's with its own id. Mixing them up would compare a style with a stranger of the same
    // id.
    const [was, is] = [styleLook(then, wasStyle).style, styleLook(now, style).style];
    writeParagraph(paragraph, was, is, edit.prefix);
    const properties = first(paragraph, 'pPr');
    // Its number looks like the end of the paragraph.
    if (first(properties, 'numPr'))
      writeRun(properties!, inheritedFont(then, wasStyle), inheritedFont(now, style), edit.prefix);
    for (const run of textRuns(paragraph)) {
      const own = styleIn(first(run, 'rPr'), 'rStyle');
      // The font is that of the paragraph's style and the run's character style together, so a run
      // without a style of its own is still compared by its paragraph's.
      const font = inheritedFont(then, wasStyle, before.idOf('character', own));
      writeRun(run, font, inheritedFont(now, style, own), edit.prefix);
    }
  }
}

/** Also those in cells and text boxes. */
export const paragraphsIn = (blocks: readonly LosslessNode[]): readonly LosslessNode[] =>
  blocks.flatMap(block => (hasLocalName(block, 'p') ? [block, ...walk(block, 'p')] : walk(block, 'p')));

const styleIn = (properties: LosslessNode | undefined, name: string) =>
  attribute(first(properties, name), 'val');

/** Finds the styles of another document by the names of this one's. */
class StylePairs {
  /**
   * By type and id, such as `paragraph Heading1`, since the two kinds are looked up apart. A style
   * that tells no type counts as one of paragraphs.
   */
  readonly #names: ReadonlyMap<string, LosslessNode>;
  readonly #then: OwnStyles;

  constructor(root: LosslessNode | undefined, source: OfficePackage) {
    const part = source.related(mainDocumentPart(source), 'styles');
    // A source without a part for styles gives an empty set to look in, not a failure.
    this.#then = new OwnStyles(part && source.has(part) ? first(storedTree(source, part)) : undefined);
    this.#names = new Map(
      (root ? elements(root, 'style') : []).map(each => [
        `${attribute(each, 'type') ?? 'paragraph'} ${attribute(each, 'styleId')}`,
        each,
      ]),
    );
  }

  idOf(type: 'paragraph' | 'character', id: string | undefined): string | undefined {
    // An id that this document has no style for gives nothing, and the caller then asks for the
    // look without a style.
    const style = this.#names.get(`${type} ${id}`);
    return style && this.#then.idOf(style);
  }
}

type Switch = 'b' | 'i' | 'bCs' | 'iCs' | 'strike' | 'caps' | 'smallCaps';
const switches: readonly Switch[] = ['b', 'bCs', 'i', 'iCs', 'strike', 'caps', 'smallCaps'];

/**
 * Writes to a run, or to a paragraph's properties for its mark, what differs between the two
 * fonts. The changes are gathered first, so that a run without differences gets no empty
 * properties.
 */
function writeRun(run: LosslessNode, was: WordFont, is: WordFont, prefix: string): void {
  const own = first(run, 'rPr');
  const changes: RunChange[] = [];
  // A property that the run has itself wins over both styles, even where they differ. The change
  // is built when it is needed, not before.
  const keep = (name: string, isSame: boolean, change: () => RunChange) => {
    if (!isSame && !first(own, name)) changes.push(change());
  };
  keep('rFonts', was.family === is.family, () => fontFamily(was.family));
  for (const name of switches) {
    // Off is written as well as on: where the style was plain in the source and is bold here, the
    // run has to say that it is not bold.
    const isOn = isSwitchedOn(was, name);
    keep(name, isOn === isSwitchedOn(is, name), () => runSwitch(name, isOn));
  }
  // An automatic colour counts as `auto`, whatever colour the font has beside it. One that was not
  // told at all is written as `auto` too, to cover the colour that the style has here.
  const colorOf = ({ color, automaticColor }: WordFont) => (automaticColor ? 'auto' : color);
  keep('color', colorOf(was) === colorOf(is), () => textColor(colorOf(was) ?? 'auto'));
  keep('sz', was.size === is.size, () => fontSize(was.size));
  // Without an underline the style of the line doesn't matter; with one but no style told, it is a
  // single line.
  const lineOf = (font: WordFont) => (font.underline ? (font.underlineStyle ?? 'single') : undefined);
  keep('u', lineOf(was) === lineOf(is), () => underline(lineOf(was)));
  if (changes.length === 0) return;
  const properties = opened(ensure(run, `${prefix}:rPr`));
  // Each change can ask what the styles here already switch on, which is why it gets `is` and not
  // `was`.
  for (const change of changes) change(properties, { prefix, inherits: name => isSwitchedOn(is, name) });
}

/** What a paragraph says itself, in whole or in part, stays as it is. */
function writeParagraph(
  paragraph: LosslessNode,
  was: ParagraphStyle,
  is: ParagraphStyle,
  prefix: string,
): void {
  const own = first(paragraph, 'pPr');
  const changes: ParagraphChange[] = [];
  const keep = (
    name: string,
    of: (style: ParagraphStyle) => readonly unknown[],
    ...change: ParagraphChange[]
  ) => {
    // The values are compared place by place, so `of` has to give both lists in the same order.
    // One difference is enough to write all the changes of that name: another line height also
    // writes the space before and after.
    const [then, now] = [of(was), of(is)];
    if (!first(own, name) && then.some((value, at) => value !== now[at])) changes.push(...change);
  };
  // The sides `start` and `end` are written as `left` and `right`; other values pass as they are.
  // A justified paragraph is written as `both`, whatever its side.
  const side = was.align === 'start' ? 'left' : was.align === 'end' ? 'right' : was.align;
  keep('jc', ({ align, justify }) => [align, justify], alignment(was.justify ? 'both' : side));
  // With the rule `auto` the line is in 240ths of a single one, so 360 gives 1.5 lines. Otherwise
  // it is in twentieths of a point, so 240 gives 12 points, exact or as the least height.
  const lines =
    was.lineRule === 'auto'
      ? lineSpacing(was.line / 240)
      : exactLines(was.line / 20, was.lineRule === 'exact');
  keep(
    'spacing',
    ({ before, after, line, lineRule }) => [before, after, line, lineRule],
    spacing({ before: was.before, after: was.after }),
    lines,
  );
  // Items of lists stand where their level says.
  if (!first(own, 'numPr')) {
    const { left, right, firstLine } = was;
    keep('ind', each => [each.left, each.right, each.firstLine], indents({ left, right, firstLine }));
  }
  // Drops the sign before the digits, so `#FFFF00` becomes `FFFF00`. Where there was no shading,
  // `auto` is written to cover the one that the style has here.
  const fill = was.shading?.slice(1) ?? 'auto';
  keep('shd', ({ shading }) => [shading], paragraphProperty('shd', { val: 'clear', color: 'auto', fill }));
  if (changes.length === 0) return;
  const properties = opened(ensure(paragraph, `${prefix}:pPr`));
  for (const change of changes) change(properties, prefix);
}
