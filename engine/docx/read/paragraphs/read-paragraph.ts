// One paragraph: its list label, its content and its resolved properties.
import { child, type XmlNode } from '#core/xml/node.ts';
import { inLinePlacement } from '#docx/model/drawing.ts';
import type { ParagraphStyle, WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { drawingReader } from '#docx/read/drawings/read-drawing.ts';
import type { ResolvedListNumber } from '#docx/read/numbering/lists/resolver.ts';
import { resolveNumPr } from '#docx/read/numbering/paragraph-list.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';
import { namesBelow } from './bookmarks.ts';
import { InlineContent } from './inline-content.ts';
import { ParagraphText } from './paragraph-text.ts';
import { lookChangeOf, markRevisionOf } from './revisions.ts';

/**
 * Turns one paragraph element into a `WordParagraph`. Its properties are resolved to a style and,
 * where they name a list level, to a number; the content then fills a `ParagraphText` with runs,
 * and what the content left there and in the drawing reader goes into the result. The label is
 * built apart from that text and put in front only at the end, so offsets, the size for the first
 * line and the search for breaks see the content alone. The number comes from the shared reader
 * state, so the order in which paragraphs are read matters.
 */
export function readParagraph(
  state: ReaderState,
  node: XmlNode,
  address: string,
  context: BlockContext,
): WordParagraph {
  const { story } = state;
  const { styles, looks } = story;
  const props = child(node, 'pPr');
  const markProps = child(props, 'rPr');
  const listsOf = (id: string) => {
    const { numbering, numId } = state.listsOf(id);
    return { numId, ...(numbering.lists && { lists: numbering.lists }) };
  };
  // Runs for the present properties and again for those that a tracked change kept, so both are
  // resolved by the same rules. Only the present ones go on to ask for a list number.
  const setAs = (own: XmlNode | undefined) => {
    const list = resolveNumPr(styles.chain(styles.paragraphStyleId(own), 'paragraph'), own, listsOf);
    // The id `0` takes a paragraph out of a list that its style may bring, so it leaves neither a
    // level nor a label.
    const numbered = list && list.numId !== '0' ? listsOf(list.numId) : undefined;
    const level = numbered?.lists?.readLevel(numbered.numId, list?.level ?? 0).definition;
    // An edit may bring the list later.
    if (list && numbered && !level) state.lookUp('list', list.numId);
    return { list, level, ...styles.paragraph(context.bases, own, list, level) };
  };
  const { list, level, style, font } = setAs(props);
  const background = style.shading ?? context.background;
  const mark = styles.run(font, markProps);
  const look = looks.of(font, background);
  const text = new ParagraphText({ part: story.source, address }, look);
  const number = level && list ? state.listNumber(list.numId, list.level, mark) : undefined;
  const label = number && labelRun(text, number);
  const inside = background === context.background ? context : { ...context, background };
  const objects = drawingReader(state, inside);
  // Has to come before the runs and `objects.marks()` are looked at below: reading the content is
  // what fills them.
  new InlineContent(state, text, font, inside, objects).read(node, inside);
  const revision = markRevisionOf(markProps) ?? context.revision;
  const settingChange = child(props, 'pPrChange');
  const earlier = settingChange && setAs(child(settingChange, 'pPr'));
  const runs = label ? [label, ...text.runs] : text.runs;
  const bookmarks = namesBelow(node);
  // An empty paragraph has no first run, so its mark gives the size for the first line.
  return {
    kind: 'paragraph',
    source: text.paragraph,
    runs,
    style: withFirstLine(style, text.runs[0]?.font.size ?? mark.size),
    paragraphMarkFont: looks.of(mark, background).font,
    ...(number && list && { listItem: { list: list.numId, level: list.level }, ...listFields(number) }),
    ...(bookmarks.length > 0 && { bookmarks }),
    ...(mark.hidden && { hiddenMark: true }),
    ...objects.marks(),
    ...breakFields(text.runs),
    ...(revision && { markRevision: revision }),
    ...(earlier && {
      settingChange: {
        ...lookChangeOf(settingChange),
        style: earlier.style,
        isListed: earlier.level !== undefined,
      },
    }),
  };
}

/**
 * A count of 2 at 11 points makes an indent of 22 points; with no count, or 0, the style is handed
 * back as it is.
 */
const withFirstLine = (style: ParagraphStyle, size: number): ParagraphStyle =>
  style.firstLineCharacters ? { ...style, firstLine: style.firstLineCharacters * size } : style;

/** The label as the first run; offsets don't count it. */
function labelRun(text: ParagraphText, number: ResolvedListNumber): WordTextRun | undefined {
  const { marker, suffix, picture, font } = number;
  if (marker === '' && picture === undefined) return undefined;
  const source = { ...text.paragraph, offset: 0 };
  // `I.` with a tab becomes `I.\t` and `Part 1:` with a space `Part 1: `; another suffix adds
  // nothing.
  const after = suffix === 'tab' ? '\t' : suffix === 'space' ? ' ' : '';
  const shown = picture ? '\uFFFC' : marker;
  return {
    text: `${shown}${after}`,
    font,
    source,
    numberingMarker: true,
    ...(picture && {
      inlineImage: {
        ...picture,
        source,
        anchorParagraph: text.paragraph,
        inline: true,
        behindText: false,
        ...inLinePlacement,
      },
    }),
  };
}

function listFields(number: ResolvedListNumber): Partial<WordParagraph> {
  const alignment = number.alignment === 'end' ? 'right' : number.alignment;
  // Bullets and levels without a format have no value to count by.
  const counted = number.format !== 'bullet' && number.format !== 'none';
  return {
    ...(number.marker !== '' && { listMarker: number.marker }),
    ...(counted && { listValue: number.value }),
    ...((alignment === 'center' || alignment === 'right') && { listAlignment: alignment }),
    ...(number.picture && { hasInlineDrawing: true }),
    listNumbers: number.numbers,
    listFormat: number.marker === '' && number.picture === undefined ? 'none' : number.format,
  };
}

/** Whether a page or column break is the last thing in the paragraph, and whether pictures follow one. */
function breakFields(runs: readonly WordTextRun[]): Partial<WordParagraph> {
  const at = runs.findIndex(run => run.break === 'page');
  const last = runs.at(-1);
  // For text, a page break and a picture the last run is the picture, so only this test sets
  // `pageBreakAfter`. Without a page break `at` is -1, and `slice(0)` would take in all pictures
  // of the paragraph if `at` weren't checked first.
  const follows = at >= 0 && runs.slice(at + 1).some(run => run.inlineImage);
  return {
    ...(last?.break === 'page' && { pageBreakAfter: true }),
    ...(last?.break === 'column' && { columnBreakAfter: true }),
    ...(follows && { pageBreakAfter: true, pageBreakBeforePictures: true }),
  };
}
