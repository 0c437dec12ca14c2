// The styles of new Word documents: what the style gallery offers, each as people know it by its name.
import { escapeXml } from './package-parts.ts';

/** Properties in the order that the format wants them. */
interface Style {
  /**
   * Other styles refer to this in `basedOn` and `next`, and the list styles are named by it in
   * `numbering.xml`; renaming one means changing these too.
   */
  readonly id: string;
  /**
   * Word knows its built-in styles by this name, hence the lower case in `heading 1` or `toc 1`.
   */
  readonly name: string;
  /**
   * Left out, it means a paragraph style.
   */
  readonly type?: 'paragraph' | 'character' | 'table' | 'numbering';
  readonly basedOn?: string;
  readonly next?: string;
  /** A character style with the same look is made beside a paragraph style that has this. */
  readonly linked?: true;
  /**
   * One style of each type carries this: it applies where the content names no style.
   */
  readonly isDefault?: true;
  /** Where the gallery shows it: low numbers first. */
  readonly priority?: number;
  /**
   * Also keeps `hidden` from hiding the style outright; see `styleXml`.
   */
  readonly gallery?: true;
  /** Shown only once the document uses it. */
  readonly hidden?: true;
  /**
   * The contents of `pPr` without the element itself; `run` likewise goes into `rPr`. `table`, by
   * contrast, is written as it stands and brings its own elements.
   */
  readonly paragraph?: string;
  readonly run?: string;
  readonly table?: string;
}

/**
 * Refers to the theme's fonts instead of naming any, so the text follows when the theme changes.
 */
const fonts = (theme: 'major' | 'minor') =>
  `<w:rFonts w:asciiTheme="${theme}HAnsi" w:eastAsiaTheme="${theme}EastAsia" w:hAnsiTheme="${theme}HAnsi" w:cstheme="${theme}Bidi"/>`;
/**
 * Half points: 22 is 11 points. The second element sets the same size for complex scripts such as
 * Arabic.
 */
const size = (halfPoints: number) => `<w:sz w:val="${halfPoints}"/><w:szCs w:val="${halfPoints}"/>`;
/**
 * The theme colour with its shade is what counts where themes are understood; the plain value is
 * for programs that don't read them.
 */
const accent = '<w:color w:val="2F5496" w:themeColor="accent1" w:themeShade="BF"/>';
const darkAccent = '<w:color w:val="1F3763" w:themeColor="accent1" w:themeShade="7F"/>';
const gray = (tint: 'A6' | 'BF' | 'D8', value: string) =>
  `<w:color w:val="${value}" w:themeColor="text1" w:themeTint="${tint}"/>`;
const keep = '<w:keepNext/><w:keepLines/>';
/**
 * Counts from 0, so heading 1 has outline level 0. The value 9 means body text, which keeps the
 * heading of a table of contents out of the contents itself.
 */
const outline = (level: number) => `<w:outlineLvl w:val="${level}"/>`;

/**
 * The index is the heading's level less one. Within each run the elements keep the format's order:
 * fonts, italics, colour, size. Headings 4 to 7 give no size and so keep the 11 points of the
 * document defaults.
 */
const headingRuns = [
  `${fonts('major')}${accent}${size(32)}`,
  `${fonts('major')}${accent}${size(26)}`,
  `${fonts('major')}${darkAccent}${size(24)}`,
  `${fonts('major')}<w:i/><w:iCs/>${accent}`,
  `${fonts('major')}${accent}`,
  `${fonts('major')}${darkAccent}`,
  `${fonts('major')}<w:i/><w:iCs/>${darkAccent}`,
  `${fonts('major')}${gray('D8', '272727')}${size(21)}`,
  `${fonts('major')}<w:i/><w:iCs/>${gray('D8', '272727')}${size(21)}`,
];
/**
 * Each heading is followed by a Normal paragraph. Heading 1 gets 240 twentieths of a point before
 * it, that is 12 points, and the others 2. From heading 2 on they are marked hidden, which
 * together with `gallery` adds `unhideWhenUsed` but no `semiHidden`.
 */
const headings = headingRuns.map(
  (run, level): Style => ({
    id: `Heading${level + 1}`,
    name: `heading ${level + 1}`,
    basedOn: 'Normal',
    next: 'Normal',
    linked: true,
    priority: 9,
    gallery: true,
    ...(level > 0 ? { hidden: true } : {}),
    paragraph: `${keep}<w:spacing w:before="${level === 0 ? 240 : 40}" w:after="0"/>${outline(level)}`,
    run,
  }),
);

/** The list styles, each with its level's place in `numbering.xml`. */
const lists = (['Bullet', 'Number'] as const).flatMap((kind, list) =>
  [1, 2, 3].map(
    (level): Style => ({
      id: `List${kind}${level === 1 ? '' : level}`,
      name: `List ${kind}${level === 1 ? '' : ` ${level}`}`,
      basedOn: 'Normal',
      priority: 99,
      gallery: true,
      paragraph: `<w:numPr><w:numId w:val="${list * 3 + level}"/></w:numPr><w:contextualSpacing/>`,
    }),
  ),
);
/**
 * Each level is indented by another 220 twentieths of a point, or 11 points: the first not at all,
 * the second by 220, the third by 440.
 */
const contents = [1, 2, 3].map(
  (level): Style => ({
    id: `TOC${level}`,
    name: `toc ${level}`,
    basedOn: 'Normal',
    next: 'Normal',
    priority: 39,
    hidden: true,
    paragraph: `<w:spacing w:after="100"/>${level > 1 ? `<w:ind w:left="${(level - 1) * 220}"/>` : ''}`,
  }),
);

/**
 * `color` is one or more whole attributes, not a bare value, so a caller can add a theme colour
 * and shade. Border widths are in eighths of a point: 4 is half a point.
 */
const tableBorders = (color: string) =>
  `<w:tblBorders>${['top', 'left', 'bottom', 'right', 'insideH', 'insideV']
    .map(side => `<w:${side} w:val="single" w:sz="4" w:space="0" ${color}/>`)
    .join('')}</w:tblBorders>`;
/**
 * Only the four outer edges, for the header row of the accented table; the caller puts them into
 * `tcBorders`.
 */
const accentEdges = ['top', 'left', 'bottom', 'right']
  .map(side => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="4472C4" w:themeColor="accent1"/>`)
  .join('');
/**
 * Unlike the `run` of a style, this has its `rPr` around it, because it goes straight into a
 * `condition`.
 */
const bold = '<w:rPr><w:b/><w:bCs/></w:rPr>';
const band =
  '<w:tcPr><w:shd w:val="clear" w:color="auto" w:fill="D9E2F3" w:themeFill="accent1" w:themeFillTint="33"/></w:tcPr>';
/**
 * Formatting for one region of a table, such as its first row or every other band.
 */
const condition = (type: string, inside: string) => `<w:tblStylePr w:type="${type}">${inside}</w:tblStylePr>`;
/**
 * No space above and below a cell's text, and 108 twentieths of a point, or 5.4 points, at either
 * side. TableNormal sets this, and the other table styles inherit it through `basedOn`.
 */
const cellMargins =
  '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar>';

/**
 * The paragraph spacing in each style takes back the gap and the wider lines of the document
 * defaults, so rows stay tight. In the accented style the table properties must come before the
 * conditions, and the band sizes of 1 make the shading change with each row or column.
 */
const tables: readonly Style[] = [
  {
    id: 'TableGrid',
    name: 'Table Grid',
    type: 'table',
    basedOn: 'TableNormal',
    priority: 39,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
    table: `<w:tblPr>${tableBorders('w:color="auto"')}</w:tblPr>`,
  },
  {
    id: 'TableGridLight',
    name: 'Grid Table Light',
    type: 'table',
    basedOn: 'TableNormal',
    priority: 40,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
    table: `<w:tblPr>${tableBorders('w:color="BFBFBF" w:themeColor="background1" w:themeShade="BF"')}</w:tblPr>`,
  },
  {
    id: 'GridTable4-Accent1',
    name: 'Grid Table 4 Accent 1',
    type: 'table',
    basedOn: 'TableNormal',
    priority: 49,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
    table: [
      `<w:tblPr><w:tblStyleRowBandSize w:val="1"/><w:tblStyleColBandSize w:val="1"/>${tableBorders('w:color="8EAADB" w:themeColor="accent1" w:themeTint="99"')}</w:tblPr>`,
      condition(
        'firstRow',
        `<w:rPr><w:b/><w:bCs/><w:color w:val="FFFFFF" w:themeColor="background1"/></w:rPr><w:tcPr><w:tcBorders>${accentEdges}</w:tcBorders><w:shd w:val="clear" w:color="auto" w:fill="4472C4" w:themeFill="accent1"/></w:tcPr>`,
      ),
      condition(
        'lastRow',
        `${bold}<w:tcPr><w:tcBorders><w:top w:val="double" w:sz="4" w:space="0" w:color="4472C4" w:themeColor="accent1"/></w:tcBorders></w:tcPr>`,
      ),
      condition('firstCol', bold),
      condition('lastCol', bold),
      condition('band1Vert', band),
      condition('band1Horz', band),
    ].join(''),
  },
];

/**
 * Read twice: `latentStyles` lists the names with their priorities, and `wordStyles` writes the
 * definitions in this order. A style added here therefore appears in both. Each `basedOn` and
 * `next` has to be the id of an entry in this list.
 */
const styles: readonly Style[] = [
  { id: 'Normal', name: 'Normal', isDefault: true, gallery: true },
  ...headings,
  {
    id: 'DefaultParagraphFont',
    name: 'Default Paragraph Font',
    type: 'character',
    isDefault: true,
    priority: 1,
    hidden: true,
  },
  {
    id: 'TableNormal',
    name: 'Normal Table',
    type: 'table',
    isDefault: true,
    priority: 99,
    hidden: true,
    table: `<w:tblPr><w:tblInd w:w="0" w:type="dxa"/>${cellMargins}</w:tblPr>`,
  },
  { id: 'NoList', name: 'No List', type: 'numbering', isDefault: true, priority: 99, hidden: true },
  {
    id: 'Title',
    name: 'Title',
    basedOn: 'Normal',
    next: 'Normal',
    linked: true,
    priority: 10,
    gallery: true,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/><w:contextualSpacing/>',
    run: `${fonts('major')}<w:spacing w:val="-10"/><w:kern w:val="28"/>${size(56)}`,
  },
  {
    id: 'Subtitle',
    name: 'Subtitle',
    basedOn: 'Normal',
    next: 'Normal',
    linked: true,
    priority: 11,
    gallery: true,
    run: `<w:rFonts w:eastAsiaTheme="minorEastAsia"/>${gray('A6', '5A5A5A')}<w:spacing w:val="15"/>`,
  },
  {
    id: 'NoSpacing',
    name: 'No Spacing',
    priority: 1,
    gallery: true,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
  },
  {
    id: 'ListParagraph',
    name: 'List Paragraph',
    basedOn: 'Normal',
    priority: 34,
    gallery: true,
    paragraph: '<w:ind w:left="720"/><w:contextualSpacing/>',
  },
  ...lists,
  {
    id: 'Quote',
    name: 'Quote',
    basedOn: 'Normal',
    next: 'Normal',
    linked: true,
    priority: 29,
    gallery: true,
    paragraph: '<w:spacing w:before="200"/><w:ind w:left="864" w:right="864"/><w:jc w:val="center"/>',
    run: `<w:i/><w:iCs/>${gray('BF', '404040')}`,
  },
  {
    id: 'IntenseQuote',
    name: 'Intense Quote',
    basedOn: 'Normal',
    next: 'Normal',
    linked: true,
    priority: 30,
    gallery: true,
    paragraph:
      '<w:pBdr><w:top w:val="single" w:sz="4" w:space="10" w:color="4472C4" w:themeColor="accent1"/><w:bottom w:val="single" w:sz="4" w:space="10" w:color="4472C4" w:themeColor="accent1"/></w:pBdr><w:spacing w:before="360" w:after="360"/><w:ind w:left="864" w:right="864"/><w:jc w:val="center"/>',
    run: '<w:i/><w:iCs/><w:color w:val="4472C4" w:themeColor="accent1"/>',
  },
  character('SubtleEmphasis', 'Subtle Emphasis', 19, `<w:i/><w:iCs/>${gray('BF', '404040')}`),
  character('Emphasis', 'Emphasis', 20, '<w:i/><w:iCs/>'),
  character(
    'IntenseEmphasis',
    'Intense Emphasis',
    21,
    '<w:i/><w:iCs/><w:color w:val="4472C4" w:themeColor="accent1"/>',
  ),
  character('Strong', 'Strong', 22, '<w:b/><w:bCs/>'),
  character('SubtleReference', 'Subtle Reference', 31, `<w:smallCaps/>${gray('A6', '5A5A5A')}`),
  character(
    'IntenseReference',
    'Intense Reference',
    32,
    '<w:b/><w:bCs/><w:smallCaps/><w:color w:val="4472C4" w:themeColor="accent1"/><w:spacing w:val="5"/>',
  ),
  character('BookTitle', 'Book Title', 33, '<w:b/><w:bCs/><w:i/><w:iCs/><w:spacing w:val="5"/>'),
  {
    id: 'Hyperlink',
    name: 'Hyperlink',
    type: 'character',
    basedOn: 'DefaultParagraphFont',
    priority: 99,
    run: '<w:color w:val="0563C1" w:themeColor="hyperlink"/><w:u w:val="single"/>',
  },
  {
    id: 'Caption',
    name: 'caption',
    basedOn: 'Normal',
    next: 'Normal',
    priority: 35,
    gallery: true,
    hidden: true,
    paragraph: '<w:spacing w:after="200" w:line="240" w:lineRule="auto"/>',
    run: `<w:i/><w:iCs/><w:color w:val="44546A" w:themeColor="text2"/>${size(18)}`,
  },
  {
    id: 'TOCHeading',
    name: 'TOC Heading',
    basedOn: 'Heading1',
    next: 'Normal',
    priority: 39,
    gallery: true,
    hidden: true,
    paragraph: outline(9),
  },
  ...contents,
  ...(['header', 'footer'] as const).map(
    (name): Style => ({
      id: name === 'header' ? 'Header' : 'Footer',
      name,
      basedOn: 'Normal',
      linked: true,
      priority: 99,
      paragraph:
        '<w:tabs><w:tab w:val="center" w:pos="4680"/><w:tab w:val="right" w:pos="9360"/></w:tabs><w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
    }),
  ),
  {
    id: 'FootnoteText',
    name: 'footnote text',
    basedOn: 'Normal',
    linked: true,
    priority: 99,
    hidden: true,
    paragraph: '<w:spacing w:after="0" w:line="240" w:lineRule="auto"/>',
    run: size(20),
  },
  {
    id: 'FootnoteReference',
    name: 'footnote reference',
    type: 'character',
    basedOn: 'DefaultParagraphFont',
    priority: 99,
    hidden: true,
    run: '<w:vertAlign w:val="superscript"/>',
  },
  ...tables,
];

/**
 * Must stay a function declaration: `styles` calls it while the module loads, above this line,
 * where a `const` arrow function would not be initialised yet.
 */
function character(id: string, name: string, priority: number, run: string): Style {
  return { id, name, type: 'character', basedOn: 'DefaultParagraphFont', priority, gallery: true, run };
}

/**
 * Gives the definition of one style and, if it is linked, that of its character partner right
 * after it.
 */
function styleXml(style: Style): string {
  const { id, name, type = 'paragraph', basedOn, next, linked, isDefault, priority, gallery, hidden } = style;
  // An unset value leaves no element behind, whereas 0 would be written. Names pass through
  // escaping here; the properties are XML already and don't.
  const value = (element: string, text: string | number | undefined) =>
    text === undefined ? '' : `<w:${element} w:val="${escapeXml(String(text))}"/>`;
  // The format fixes this order, from the name to the table properties. Hidden styles come out in
  // two ways: `TOC1` gets `semiHidden` and `unhideWhenUsed`, while `Heading2`, being in the
  // gallery, gets `unhideWhenUsed` and `qFormat` only.
  const xml = [
    `<w:style w:type="${type}"${isDefault ? ' w:default="1"' : ''} w:styleId="${id}">`,
    value('name', name),
    value('basedOn', basedOn),
    value('next', next),
    value('link', linked && `${id}Char`),
    value('uiPriority', priority),
    hidden && !gallery ? '<w:semiHidden/>' : '',
    hidden ? '<w:unhideWhenUsed/>' : '',
    gallery ? '<w:qFormat/>' : '',
    style.paragraph ? `<w:pPr>${style.paragraph}</w:pPr>` : '',
    style.run ? `<w:rPr>${style.run}</w:rPr>` : '',
    style.table ?? '',
    '</w:style>',
  ].join('');
  // The link has to run both ways: `Heading1` names `Heading1Char` above, and the partner names
  // `Heading1` in return.
  return linked ? xml + linkedCharacterStyle(style) : xml;
}

/**
 * Takes over the look of the text but not the paragraph properties, so it can be applied to a few
 * words. Header and footer have no `run`, and their partners then carry no formatting. The
 * priority is written without a test, so a linked style must have one.
 */
function linkedCharacterStyle({ id, name, priority, run = '' }: Style): string {
  // Raises the first letter only: `heading 1` becomes `Heading 1 Char`, and `footnote text`
  // becomes `Footnote text Char`.
  const shown = name.replace(/^./, first => first.toUpperCase());
  return `<w:style w:type="character" w:customStyle="1" w:styleId="${id}Char"><w:name w:val="${shown} Char"/><w:basedOn w:val="DefaultParagraphFont"/><w:link w:val="${id}"/><w:uiPriority w:val="${priority}"/>${run ? `<w:rPr>${run}</w:rPr>` : ''}</w:style>`;
}

/** How other programs list the styles that they know and this document doesn't hold yet. */
function latentStyles(): string {
  // List definitions are left out, so `No List` has no entry. Normal sets no priority and gets 0,
  // which puts it first.
  const exceptions = styles
    .filter(style => style.type !== 'numbering')
    .map(({ name, priority = 0, gallery, hidden }) => {
      // Here `hidden` alone decides, with no regard to `gallery`: `heading 2` is listed with
      // `semiHidden`, though its definition above doesn't have it.
      const shown = hidden ? ' w:semiHidden="1" w:unhideWhenUsed="1"' : '';
      return `<w:lsdException w:name="${name}" w:uiPriority="${priority}"${shown}${gallery ? ' w:qFormat="1"' : ''}/>`;
    });
  // The attributes at the top hold for each built-in style without an entry: priority 99, visible
  // and outside the gallery.
  return `<w:latentStyles w:defLockedState="0" w:defUIPriority="99" w:defSemiHidden="0" w:defUnhideWhenUsed="0" w:defQFormat="0" w:count="376">${exceptions.join('')}</w:latentStyles>`;
}

/** What stands inside the root of `styles.xml`. */
export function wordStyles(language: string): string {
  // What holds before any style applies: 11 points, 160 twentieths or 8 points after a paragraph,
  // and lines of 259/240, about 1.08 times single spacing. The language given covers Latin text;
  // East Asian and right-to-left text have fixed ones.
  const defaults = `<w:docDefaults><w:rPrDefault><w:rPr>${fonts('minor')}${size(22)}<w:lang w:val="${language}" w:eastAsia="en-US" w:bidi="ar-SA"/></w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="160" w:line="259" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>`;
  // The format wants the defaults first, then the latent styles, then the definitions.
  return defaults + latentStyles() + styles.map(styleXml).join('');
}
