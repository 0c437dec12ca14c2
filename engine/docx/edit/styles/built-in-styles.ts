// The styles that everybody expects to find, written into a document when they are first used.

export interface BuiltInStyle {
  /**
   * What applyStyle looks an entry up by. The search stops at the first match, so ids must stay
   * unique.
   */
  readonly id: string;
  /**
   * Word knows its built-in styles by this name rather than by the id, so spelling and case
   * matter: Heading1 goes with 'heading 1', CommentText with 'annotation text'.
   */
  readonly name: string;
  /**
   * Decides how applyStyle treats a style that the document doesn't store yet: a character style
   * formats the selected text, a paragraph style changes whole paragraphs.
   */
  readonly type: 'paragraph' | 'character';
  /**
   * From 0 for Normal to 99. Many entries share a number, so it can't tell them apart.
   */
  readonly priority: number;
  /** Offered in the gallery of a document that doesn't have it yet. */
  readonly quick?: boolean;
  /**
   * The id of another entry, and 'Normal' wherever it is given. Character styles have none.
   */
  readonly next?: string;
  /**
   * Bare children of a pPr, without the element around them and with the prefix w: written out.
   * The schema fixes their order, for example tabs, spacing, ind, contextualSpacing, jc,
   * outlineLvl, so a new one must go in at its place.
   */
  readonly paragraph?: string;
  /**
   * Bare children of an rPr, likewise with the prefix w:. Sizes count half points, so 32 means 16
   * points; szCs repeats the size for complex scripts such as Arabic.
   */
  readonly run?: string;
}

/**
 * Level 1 gets 240 twentieths of a point (12 points) above it, the others 40 (2 points). Outline
 * levels count from 0, so Heading1 has outlineLvl 0. Up to level 7 the shade darkens accent1;
 * levels 8 and 9 take text1, and the same argument is written as a tint. Without a size no sz is
 * written, and the text keeps the size it inherits. What comes in more stands between fonts and
 * colour, where italics belong in the order of run properties.
 */
const heading = (
  level: number,
  size: number | undefined,
  color: string,
  shade: string,
  more = '',
): BuiltInStyle => ({
  id: `Heading${level}`,
  name: `heading ${level}`,
  type: 'paragraph',
  priority: 9,
  quick: level <= 3,
  next: 'Normal',
  paragraph: `<w:keepNext/><w:keepLines/><w:spacing w:before="${level === 1 ? 240 : 40}" w:after="0"/><w:outlineLvl w:val="${level - 1}"/>`,
  run: `<w:rFonts w:asciiTheme="majorHAnsi" w:eastAsiaTheme="majorEastAsia" w:hAnsiTheme="majorHAnsi" w:cstheme="majorBidi"/>${more}<w:color w:val="${color}" w:themeColor="${level > 7 ? 'text1' : 'accent1'}" w:theme${level > 7 ? 'Tint' : 'Shade'}="${shade}"/>${size ? `<w:sz w:val="${size}"/><w:szCs w:val="${size}"/>` : ''}`,
});

/**
 * Complex scripts read iCs instead of i; without it their text would stay upright.
 */
const italics = '<w:i/><w:iCs/>';
/**
 * Names the theme's heading fonts instead of a typeface, so the look follows the document's theme.
 * The heading function spells out the same element, so a change here belongs there too.
 */
const major =
  '<w:rFonts w:asciiTheme="majorHAnsi" w:eastAsiaTheme="majorEastAsia" w:hAnsiTheme="majorHAnsi" w:cstheme="majorBidi"/>';
/**
 * Border widths count eighths of a point, so 4 draws a line of half a point; space is in whole
 * points. The plain colour serves readers that don't resolve theme colours.
 */
const edge = (side: string) =>
  `<w:${side} w:val="single" w:sz="4" w:space="10" w:color="4472C4" w:themeColor="accent1"/>`;
/**
 * In twentieths of a point, 9360 is 6.5 inches, the text width of a Letter page with one-inch
 * margins, and 4680 is its middle. On other page sizes the stops don't move along.
 */
const pageTabs = '<w:tabs><w:tab w:val="center" w:pos="4680"/><w:tab w:val="right" w:pos="9360"/></w:tabs>';
/**
 * With the rule auto, line counts 240ths of a line, so 240 is single spacing. A pPr holds one
 * spacing element, so an entry that uses this can't add a second; those that need other distances
 * write their own.
 */
const tight = '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>';
/**
 * Superscript shrinks and raises the text by itself, so the reference styles need no size.
 */
const raised = '<w:vertAlign w:val="superscript"/>';

/**
 * The entries don't stand in order of priority: Bibliography, with 37, follows entries with 99. In
 * applyStyle a paragraph style that the document already stores wins over the entry here. The
 * generated levels count from 0: TOC1 has no indent and TOC3 gets 2 * 220 = 440. Index entries
 * hang by 220, so Index1 starts at the margin and wraps to 220, while Index3 has left 660 and
 * starts at 440.
 */
export const builtInStyles: readonly BuiltInStyle[] = [
  { id: 'Normal', name: 'Normal', type: 'paragraph', priority: 0, quick: true },
  { id: 'NoSpacing', name: 'No Spacing', type: 'paragraph', priority: 1, quick: true, paragraph: tight },
  heading(1, 32, '2F5496', 'BF'),
  heading(2, 26, '2F5496', 'BF'),
  heading(3, 24, '1F3763', '7F'),
  heading(4, undefined, '2F5496', 'BF', italics),
  heading(5, undefined, '2F5496', 'BF'),
  heading(6, undefined, '1F3763', '7F'),
  heading(7, undefined, '1F3763', '7F', italics),
  heading(8, 21, '272727', 'D8'),
  heading(9, 21, '272727', 'D8', italics),
  {
    id: 'Title',
    name: 'Title',
    type: 'paragraph',
    priority: 10,
    quick: true,
    next: 'Normal',
    paragraph: `${tight}<w:contextualSpacing/>`,
    run: `${major}<w:spacing w:val="-10"/><w:kern w:val="28"/><w:sz w:val="56"/><w:szCs w:val="56"/>`,
  },
  {
    id: 'Subtitle',
    name: 'Subtitle',
    type: 'paragraph',
    priority: 11,
    quick: true,
    next: 'Normal',
    run: '<w:color w:val="5A5A5A" w:themeColor="text1" w:themeTint="A5"/><w:spacing w:val="15"/>',
  },
  { id: 'Emphasis', name: 'Emphasis', type: 'character', priority: 20, quick: true, run: italics },
  { id: 'Strong', name: 'Strong', type: 'character', priority: 22, quick: true, run: '<w:b/><w:bCs/>' },
  {
    id: 'Quote',
    name: 'Quote',
    type: 'paragraph',
    priority: 29,
    quick: true,
    next: 'Normal',
    paragraph: '<w:spacing w:before="200"/><w:ind w:left="864" w:right="864"/><w:jc w:val="center"/>',
    run: `${italics}<w:color w:val="404040" w:themeColor="text1" w:themeTint="BF"/>`,
  },
  {
    id: 'IntenseQuote',
    name: 'Intense Quote',
    type: 'paragraph',
    priority: 30,
    quick: true,
    next: 'Normal',
    paragraph: `<w:pBdr>${edge('top')}${edge('bottom')}</w:pBdr><w:spacing w:before="360" w:after="360"/><w:ind w:left="864" w:right="864"/><w:jc w:val="center"/>`,
    run: `${italics}<w:color w:val="4472C4" w:themeColor="accent1"/>`,
  },
  {
    id: 'ListParagraph',
    name: 'List Paragraph',
    type: 'paragraph',
    priority: 34,
    quick: true,
    paragraph: '<w:ind w:left="720"/><w:contextualSpacing/>',
  },
  {
    id: 'Caption',
    name: 'caption',
    type: 'paragraph',
    priority: 35,
    next: 'Normal',
    paragraph: '<w:spacing w:after="200" w:line="240" w:lineRule="auto"/>',
    run: `${italics}<w:color w:val="44546A" w:themeColor="text2"/><w:sz w:val="18"/><w:szCs w:val="18"/>`,
  },
  ...Array.from(
    { length: 9 },
    (_, level): BuiltInStyle => ({
      id: `TOC${level + 1}`,
      name: `toc ${level + 1}`,
      type: 'paragraph',
      priority: 39,
      next: 'Normal',
      paragraph: `<w:spacing w:after="100"/>${level > 0 ? `<w:ind w:left="${level * 220}"/>` : ''}`,
    }),
  ),
  {
    id: 'TOCHeading',
    name: 'TOC Heading',
    type: 'paragraph',
    priority: 39,
    next: 'Normal',
    paragraph: '<w:keepNext/><w:keepLines/><w:spacing w:before="240" w:after="0"/>',
    run: `${major}<w:color w:val="2F5496" w:themeColor="accent1" w:themeShade="BF"/><w:sz w:val="32"/><w:szCs w:val="32"/>`,
  },
  {
    id: 'TableofFigures',
    name: 'table of figures',
    type: 'paragraph',
    priority: 99,
    paragraph: '<w:spacing w:after="0"/>',
  },
  {
    id: 'TableofAuthorities',
    name: 'table of authorities',
    type: 'paragraph',
    priority: 99,
    paragraph: '<w:spacing w:after="0"/><w:ind w:left="220" w:hanging="220"/>',
  },
  {
    id: 'TOAHeading',
    name: 'toa heading',
    type: 'paragraph',
    priority: 99,
    next: 'Normal',
    paragraph: '<w:spacing w:before="120"/>',
    run: `${major}<w:b/><w:bCs/><w:sz w:val="24"/><w:szCs w:val="24"/>`,
  },
  ...Array.from(
    { length: 9 },
    (_, level): BuiltInStyle => ({
      id: `Index${level + 1}`,
      name: `index ${level + 1}`,
      type: 'paragraph',
      priority: 99,
      next: 'Normal',
      paragraph: `${tight}<w:ind w:left="${(level + 1) * 220}" w:hanging="220"/>`,
    }),
  ),
  {
    id: 'IndexHeading',
    name: 'index heading',
    type: 'paragraph',
    priority: 99,
    next: 'Normal',
    // Each letter stands with its own entries.
    paragraph: '<w:keepNext/><w:spacing w:before="240" w:after="60"/>',
    run: `${major}<w:b/><w:bCs/>`,
  },
  {
    id: 'EnvelopeAddress',
    name: 'envelope address',
    type: 'paragraph',
    priority: 99,
    paragraph:
      '<w:spacing w:before="1440" w:after="0" w:line="240" w:lineRule="auto"/><w:ind w:left="5760"/><w:contextualSpacing/>',
    run: `${major}<w:sz w:val="24"/><w:szCs w:val="24"/>`,
  },
  {
    id: 'EnvelopeReturn',
    name: 'envelope return',
    type: 'paragraph',
    priority: 99,
    paragraph: tight,
    run: `${major}<w:sz w:val="20"/><w:szCs w:val="20"/>`,
  },
  { id: 'Bibliography', name: 'Bibliography', type: 'paragraph', priority: 37, next: 'Normal' },
  { id: 'Header', name: 'header', type: 'paragraph', priority: 99, paragraph: `${pageTabs}${tight}` },
  { id: 'Footer', name: 'footer', type: 'paragraph', priority: 99, paragraph: `${pageTabs}${tight}` },
  {
    id: 'Hyperlink',
    name: 'Hyperlink',
    type: 'character',
    priority: 99,
    run: '<w:color w:val="0563C1" w:themeColor="hyperlink"/><w:u w:val="single"/>',
  },
  {
    id: 'PlaceholderText',
    name: 'Placeholder Text',
    type: 'character',
    priority: 99,
    run: '<w:color w:val="666666"/>',
  },
  {
    id: 'FootnoteText',
    name: 'footnote text',
    type: 'paragraph',
    priority: 99,
    paragraph: tight,
    run: '<w:sz w:val="20"/><w:szCs w:val="20"/>',
  },
  { id: 'FootnoteReference', name: 'footnote reference', type: 'character', priority: 99, run: raised },
  {
    id: 'EndnoteText',
    name: 'endnote text',
    type: 'paragraph',
    priority: 99,
    paragraph: tight,
    run: '<w:sz w:val="20"/><w:szCs w:val="20"/>',
  },
  {
    id: 'CommentText',
    name: 'annotation text',
    type: 'paragraph',
    priority: 99,
    paragraph: '<w:spacing w:line="240" w:lineRule="auto"/>',
    run: '<w:sz w:val="20"/><w:szCs w:val="20"/>',
  },
  {
    id: 'CommentReference',
    name: 'annotation reference',
    type: 'character',
    priority: 99,
    run: '<w:sz w:val="16"/><w:szCs w:val="16"/>',
  },
  { id: 'EndnoteReference', name: 'endnote reference', type: 'character', priority: 99, run: raised },
];
