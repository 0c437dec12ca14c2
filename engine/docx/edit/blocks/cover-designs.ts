// How ready-made cover pages look. Their places take what the document says of itself, and change it where it is typed.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';

/**
 * Builds the markup of a cover page as a string, from a design name and the facts of the document.
 * The entry point looks up the function of the design, which puts paragraphs, a table row and
 * controls together from small helpers that share one set of facts. Title, subtitle and author
 * become controls bound to the core properties, while the date is plain text. The markup uses the
 * prefix w without declaring it, so it can be parsed only after the caller has wrapped it in a
 * root.
 */
export const coverDesigns = ['plain', 'band', 'frame', 'side'] as const;
export type CoverDesign = (typeof coverDesigns)[number];

/** What covers show, by the names of the properties that hold it. */
const places = {
  title: tr('[Document title]'),
  subject: tr('[Document subtitle]'),
  creator: tr('[Author]'),
} as const;

/**
 * These keys are also the element names in the XPath of the binding, so a new one has to be an
 * element of the same namespace.
 */
type Place = keyof typeof places;

export interface CoverFacts {
  /**
   * A missing property and an empty one are treated alike: the prompt shows instead.
   */
  readonly properties: Readonly<Partial<Record<Place, string>>>;
  readonly today: string;
  /** The room for text on the page, in twentieths of a point. */
  readonly height: number;
  /**
   * A page 612 points wide with margins of 72 gives (612 - 144) * 20 = 9360.
   */
  readonly width: number;
}

const dublinCore = 'http://purl.org/dc/elements/1.1/';
const coreProperties = 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties';
const store = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}';

interface Look {
  /**
   * In points. The markup counts half points, so 40 is written as 80.
   */
  readonly size: number;
  readonly color?: string;
  readonly isHeading?: boolean;
}

/**
 * Without a color none is written, and the text keeps the one that its style gives.
 */
const runLook = ({ size, color, isHeading }: Look) => {
  const face = isHeading ? 'major' : 'minor';
  const fonts = `<w:rFonts w:asciiTheme="${face}HAnsi" w:hAnsiTheme="${face}HAnsi"/>`;
  const paint = color ? `<w:color w:val="${color}"/>` : '';
  return `<w:rPr>${fonts}${paint}<w:sz w:val="${size * 2}"/><w:szCs w:val="${size * 2}"/></w:rPr>`;
};

/**
 * Escaping keeps a title with & or < from breaking the markup, and xml:space keeps spaces at its
 * ends.
 */
const words = (text: string, look: Look) =>
  `<w:r>${runLook(look)}<w:t xml:space="preserve">${escapeText(text)}</w:t></w:r>`;

/**
 * The look is written twice: on the run for what shows now, and in the control's own properties,
 * where styleCoverLines reads it to make the paragraph style.
 */
function place({ properties }: CoverFacts, name: Place, look: Look): string {
  const known = properties[name];
  // For the title the path ends in /ns0:title[1]. styleCoverLines finds the line by searching for
  // ":title[", so both have to change together.
  const binding = `<w:dataBinding w:prefixMappings="${escapeXml(`xmlns:ns0='${dublinCore}' xmlns:ns1='${coreProperties}' `)}" w:xpath="/ns1:coreProperties[1]/ns0:${name}[1]" w:storeItemID="${store}"/>`;
  // Math.random stays below 1, so the id lies between 1 and 0x7ffffffe and fits a signed 32-bit
  // number.
  const id = Math.floor(1 + Math.random() * 0x7ffffffe);
  // Marks the content as a prompt, so that Word replaces it as a whole when someone types.
  const prompt = known ? '' : '<w:showingPlcHdr/>';
  return `<w:sdt><w:sdtPr>${runLook(look)}<w:id w:val="${id}"/>${prompt}${binding}<w:text/></w:sdtPr><w:sdtContent>${words(known || places[name], look)}</w:sdtContent></w:sdt>`;
}

/** Says all that the document's usual text could say otherwise. */
const paragraph = (content: string, properties: string, side: 'left' | 'center' = 'left') =>
  `<w:p><w:pPr>${properties}<w:jc w:val="${side}"/></w:pPr>${content}</w:p>`;
/**
 * Rounds because callers pass fractions of the height: 12960 * 0.3 gives 3888. Spacing and indent
 * come in this order since the schema fixes it: a frame or border has to stand before them, and
 * the alignment follows.
 */
const spaced = (before: number, after = 0) =>
  `<w:spacing w:before="${Math.round(before)}" w:after="${after}" w:line="240" w:lineRule="auto"/><w:ind w:left="0" w:right="0" w:firstLine="0"/>`;

/** The author and the day stand at the foot of the page, however many lines the title has. */
function signature(facts: CoverFacts, side?: 'center'): string {
  // Both paragraphs carry the same frame properties, which makes Word treat them as one frame; a
  // difference between them would split it in two.
  const foot = `<w:framePr w:w="${Math.round(facts.width)}" w:wrap="around" w:vAnchor="margin" w:hAnchor="margin" w:xAlign="left" w:yAlign="bottom"/>`;
  return (
    paragraph(place(facts, 'creator', { size: 14 }), foot + spaced(0, 60), side) +
    paragraph(words(facts.today, { size: 12, color: '595959' }), foot + spaced(0), side)
  );
}

/**
 * Border widths count eighths of a point, so 18 is 2.25 points and 24 is 3. The hex color serves
 * programs that don't resolve the theme color.
 */
const line = (side: string, width: number) =>
  `<w:${side} w:val="single" w:sz="${width}" w:space="12" w:color="4472C4" w:themeColor="accent1"/>`;

/** One row as wide as the text; a cell's color is a slot of the theme. */
function row(
  { width }: CoverFacts,
  height: number,
  cells: readonly { readonly share: number; readonly isColored: boolean; readonly content: string }[],
): string {
  // Shares should add up to 1. With a width of 9360, shares of 0.2 and 0.8 give 1872 and 7488,
  // used for both the grid and the cells.
  const widths = cells.map(({ share }) => Math.round(width * share));
  const columns = widths.map(each => `<w:gridCol w:w="${each}"/>`).join('');
  const each = cells.map(({ isColored, content }, index) => {
    const shade = isColored
      ? '<w:shd w:val="clear" w:color="auto" w:fill="4472C4" w:themeFill="accent1"/>'
      : '';
    return `<w:tc><w:tcPr><w:tcW w:w="${widths[index]}" w:type="dxa"/>${shade}<w:vAlign w:val="center"/></w:tcPr>${content}</w:tc>`;
  });
  // The fixed layout holds the columns at these widths whatever they contain. The height has no
  // exact rule, so a long title can make the row grow.
  return `<w:tbl><w:tblPr><w:tblW w:w="${Math.round(width)}" w:type="dxa"/><w:tblLayout w:type="fixed"/><w:tblCellMar><w:left w:w="288" w:type="dxa"/><w:right w:w="288" w:type="dxa"/></w:tblCellMar></w:tblPr><w:tblGrid>${columns}</w:tblGrid><w:tr><w:trPr><w:trHeight w:val="${Math.round(height)}"/></w:trPr>${each.join('')}</w:tr></w:tbl>`;
}

const designs: Readonly<Record<CoverDesign, (facts: CoverFacts) => string>> = {
  plain: facts =>
    paragraph(place(facts, 'title', { size: 40, isHeading: true }), spaced(facts.height * 0.3, 120)) +
    paragraph(
      place(facts, 'subject', { size: 18, color: '595959' }),
      `<w:pBdr>${line('top', 18)}</w:pBdr>${spaced(240)}`,
    ) +
    signature(facts),
  // A table has no spacing before it, so an empty paragraph pushes the band down.
  band: facts =>
    paragraph('', spaced(facts.height * 0.15)) +
    row(facts, facts.height * 0.3, [
      {
        share: 1,
        isColored: true,
        content: paragraph(place(facts, 'title', { size: 40, color: 'FFFFFF', isHeading: true }), spaced(0)),
      },
    ]) +
    paragraph(place(facts, 'subject', { size: 18, color: '595959' }), spaced(360)) +
    signature(facts),
  frame: facts => {
    // The order top, left, bottom, right is the one that the schema asks for.
    const sides = ['top', 'left', 'bottom', 'right'].map(side => line(side, 24)).join('');
    const frame = `<w:pBdr>${sides}</w:pBdr>`;
    // Title and subtitle have equal borders and indents, so Word draws one box around both.
    const framed = (content: string, before: number, after: number) =>
      paragraph(content, frame + spaced(before, after), 'center');
    return (
      paragraph('', spaced(facts.height * 0.2)) +
      framed(place(facts, 'title', { size: 36, isHeading: true }), 480, 240) +
      framed(place(facts, 'subject', { size: 16, color: '595959' }), 0, 480) +
      signature(facts, 'center')
    );
  },
  // Author and date stand in the cell here, not in a frame at the foot. The row takes 0.85 of the
  // height, which leaves room for the paragraph that ends the page. The colored cell still needs
  // an empty paragraph, as a cell may not be without one.
  side: facts =>
    row(facts, facts.height * 0.85, [
      { share: 0.2, isColored: true, content: paragraph('', spaced(0)) },
      {
        share: 0.8,
        isColored: false,
        content:
          paragraph(place(facts, 'title', { size: 40, isHeading: true }), spaced(0, 240)) +
          paragraph(place(facts, 'subject', { size: 18, color: '595959' }), spaced(0, 960)) +
          paragraph(place(facts, 'creator', { size: 14 }), spaced(0, 60)) +
          paragraph(words(facts.today, { size: 12, color: '595959' }), spaced(0)),
      },
    ]),
};

/** The blocks of a cover page, without the break behind it. */
export const coverXml = (design: CoverDesign, facts: CoverFacts): string => designs[design](facts);
